/*
 * Lets several holders change one material and undo it in any order, with function-local tables
 * that last as long as the program. Shader, Keyword and Property give WishesOf a reader and a
 * writer; Borrow shares one handle instead, whose last release puts the old value back.
 */
#include "src/render/material_wishes.h"

using namespace tessel;

namespace {

// Empty means the block has no such value, which a restore must tell from a stored zero.
MaterialWishes::Value ValueIn(const PropertyBlock& block, PropertyName name)
{
    const ShaderValue* value = block.Find(name);
    return value ? MaterialWishes::Value(*value) : std::nullopt;
}

} // namespace

Wishes<Ref<Shader>> MaterialWishes::Shader(Material& material)
{
    static WishesOf<Material, Ref<tessel::Shader>> s_Shaders(
        &Material::GetShader, [](Material& one, const Ref<tessel::Shader>& shader) { one.SetShader(shader.Get()); });
    return s_Shaders[material];
}

Wishes<bool> MaterialWishes::Keyword(Material& material, const std::string& keyword)
{
    static std::map<std::string, WishesOf<Material, bool>> s_Keywords;
    const auto read = [keyword](const Material& one) { return one.HasKeyword(keyword); };
    const auto write = [keyword](Material& one, bool on) { one.SetKeyword(keyword, on); };
    // The table for a keyword is built once; later calls find it and their lambdas go unused.
    return s_Keywords.try_emplace(keyword, read, write).first->second[material];
}

Wishes<MaterialWishes::Value> MaterialWishes::Property(Material& material, PropertyName name)
{
    static std::map<int, WishesOf<Material, Value>> s_Properties;
    const auto read = [name](const Material& one) { return ValueIn(one.GetValues(), name); };
    const auto write = [name](Material& one, const Value& value) {
        if (value)
            one.Set(name, *value);
        else
            one.Unset(name);
    };
    return s_Properties.try_emplace(name.Id(), read, write).first->second[material];
}

Wish MaterialWishes::Borrow(Renderer& renderer, int slot, PropertyName name)
{
    // Weak, so the table itself keeps no loan alive.
    static std::map<std::tuple<int32_t, int, int>, std::weak_ptr<const void>> s_Lent;
    const std::tuple place(renderer.Id(), slot, name.Id());
    std::weak_ptr<const void>& known = s_Lent[place];
    Wish lent = known.lock();
    // Only the first borrower reads the original; a later one would read a value already
    // overwritten.
    if (!lent)
        known = lent = Wish(&known, [place, self = Ref<Renderer>(&renderer),
                                     original = ValueIn(renderer.Properties(slot), name)](const void*) {
            const auto& [id, index, property] = place;
            // By now the renderer may be gone or have fewer slots.
            if (self && index < std::ssize(self->GetSharedMaterials()))
                self->SetProperty(property, original, index);
            s_Lent.erase(place);
        });
    return lent;
}

tessel::Shader* MaterialWishes::OwnShader(Material& material)
{
    return Shader(material).Original().Get();
}

// Puts on the original shader just long enough to read the queue.
int MaterialWishes::OwnRenderQueue(Material& material)
{
    tessel::Shader* worn = material.GetShader();
    material.SetShader(OwnShader(material));
    const int queue = material.GetRenderQueue();
    material.SetShader(worn);
    return queue;
}
