-- Resources with another one for rich or for weak devices: { normal = "a.prefab", high = "a_high.prefab", low = "a_low.prefab" }
return {}
