// Draws the text beside it in two colours, divided by a line across it. The shader works in heights of the screen, so
// the line is handed to it anew before every canvas render.
#pragma once
#include "engine/ui/text.h"

class ArtFont : public tessel::Component {
public:
    tessel::Color UpColor() const { return m_UpColor; }
    void SetUpColor(tessel::Color color);
    tessel::Color DownColor() const { return m_DownColor; }
    void SetDownColor(tessel::Color color);
    float Division() const { return m_Division; } // 0…1, of the way from the lower border to the upper one
    void SetDivision(float division);
    float UpBorder() const { return m_UpBorder; } // 0 ≤ DownBorder ≤ UpBorder ≤ 1, in heights of the rectangle
    void SetUpBorder(float border);
    float DownBorder() const { return m_DownBorder; }
    void SetDownBorder(float border);

    void UpdateValue();

    void OnEnable() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDisable() override;

private:
    friend void DescribeArtFont();
    bool Init(); // whether it has a text, a canvas and a material now

    tessel::Color m_UpColor{1, 0, 0, 1}, m_DownColor{1, 0.9215686f, 0.0156863f, 1};
    float m_Division = 0.5f, m_UpBorder = 1, m_DownBorder = 0;
    tessel::Ref<tessel::Text> m_Text;
    tessel::Ref<tessel::Material> m_Mat, m_DefualtMat;
    std::optional<int32_t> m_LackingBundle; // where the shader was not found since the component was enabled
};

void DescribeArtFont();
