// A component that rewrites the vertices of the graphic beside it, for as long as it runs.
#pragma once
#include "engine/ui/text.h"

class AMeshEffect : public tessel::Component, public tessel::IMeshModifier {
public:
    void OnEnable() override { SetVerticesDirty(); }
    void OnDisable() override { SetVerticesDirty(); }

protected:
    void SetVerticesDirty() const;
};

// The text beside a component that needs one; none, with an error line, when it is missing.
tessel::Text* TextBeside(const tessel::Component& component);

void DescribeAMeshEffect();
