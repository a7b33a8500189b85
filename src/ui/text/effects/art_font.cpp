/*
 * Gives a text a material of its own and feeds its shader two colours and the stretch of the
 * screen, from the text's lower edge to a dividing line, that goes with them. Init makes the
 * material and remembers the text's former one, which OnDisable puts back. The setters call
 * UpdateValue at once, and while the component is enabled it also runs before each canvas render,
 * because the stretch depends on where the text stands.
 */
#include "src/ui/text/effects/art_font.h"

#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

namespace {

float Within(float value, float least, float most) // `least` for what is no number
{
    // The argument order matters: std::max returns its first argument when the comparison with NaN
    // fails.
    return std::min(std::max(least, value), most);
}

} // namespace

void ArtFont::SetUpColor(Color color)
{
    m_UpColor = color;
    UpdateValue();
}

void ArtFont::SetDownColor(Color color)
{
    m_DownColor = color;
    UpdateValue();
}

void ArtFont::SetDivision(float division)
{
    m_Division = Within(division, 0, 1);
    UpdateValue();
}

void ArtFont::SetUpBorder(float border)
{
    // The other border is the limit, so the two cannot cross: with m_DownBorder at 0.3, a border
    // of 0.1 becomes 0.3.
    m_UpBorder = Within(border, m_DownBorder, 1);
    UpdateValue();
}

void ArtFont::SetDownBorder(float border)
{
    m_DownBorder = Within(border, 0, m_UpBorder);
    UpdateValue();
}

void ArtFont::OnEnable()
{
    m_LackingBundle.reset();
    Init();
    Canvas::s_BeforeRender.Add({this, &ArtFont::UpdateValue});
}

void ArtFont::OnCloned(Component& copy, CopyMap&) const
{
    // The copy must not depend on m_Mat, which this component destroys in OnDisable.
    if (auto* label = m_Mat ? copy.GetOwner()->Get<Text>() : nullptr)
        label->SetMaterial(m_DefualtMat.Get());
}

void ArtFont::OnDisable()
{
    Canvas::s_BeforeRender.Remove({this, &ArtFont::UpdateValue});
    if (m_Text && m_Mat)
        m_Text->SetMaterial(m_DefualtMat.Get());
    // The text has its former material back by now, and the emptied m_Mat lets the next Init make
    // a new one.
    Destroy(std::exchange(m_Mat, nullptr).Get());
}

bool ArtFont::Init()
{
    if (!m_Text)
        m_Text = GetOwner()->Get<Text>();
    if (!m_Text)
        return false;
    if (!m_Mat) {
        const int32_t bundle = GraphicUtli::BundleId();
        // After a failed search the shader is not looked for again until the bundle id changes or
        // the component is enabled anew, as this runs before each render.
        Shader* shader = m_LackingBundle == bundle ? nullptr : GraphicUtli::Find("K4V/UI/ArtFont");
        m_LackingBundle = bundle;
        if (!shader)
            return false;
        m_Mat = new Material(shader);
        m_DefualtMat = m_Text->GetMaterial();
        m_Text->SetMaterial(m_Mat.Get());
    }
    return m_Text->GetCanvas();
}

void ArtFont::UpdateValue()
{
    Material* material = IsRunning() && Init() ? m_Text->GetMaterialForRendering() : nullptr;
    if (!material)
        return;
    Canvas* canvas = m_Text->GetCanvas()->GetRoot();
    const Camera* camera = canvas->GetWorldCamera();
    const Placement place = GetTransform()->Place();
    const float screenY = camera ? camera->WorldToScreen(place.m_Origin).y : place.m_Origin.y;
    const float screenHeight = canvas->GetPixelRect().height, height = place.m_Size.y;
    // In fractions of the screen height: a text 100 high around 500 on a screen of 1000 begins at
    // 0.45, and a line of 0.5 puts the end at 0.5.
    const float divisionBegin = (screenY - height / 2) / screenHeight;
    const float line = m_UpBorder > m_DownBorder ? glm::mix(m_DownBorder, m_UpBorder, m_Division) : 1;
    material->Set("_DivisionBegin", divisionBegin);
    material->Set("_DivisionEnd", divisionBegin + line * height / screenHeight);
    material->Set("_UpColor", m_UpColor);
    material->Set("_DownColor", m_DownColor);
}

void DescribeArtFont()
{
    Describe<ArtFont, Component>("ArtFont")
        .Data("m_UpColor", &ArtFont::m_UpColor)
        .Data("m_DownColor", &ArtFont::m_DownColor)
        .Data("m_Division", &ArtFont::m_Division)
        .Data("m_UpBorder", &ArtFont::m_UpBorder)
        .Data("m_DownBorder", &ArtFont::m_DownBorder)
        .Property("UpColor", &ArtFont::UpColor, &ArtFont::SetUpColor)
        .Property("DownColor", &ArtFont::DownColor, &ArtFont::SetDownColor)
        .Property("Division", &ArtFont::Division, &ArtFont::SetDivision)
        .Property("UpBorder", &ArtFont::UpBorder, &ArtFont::SetUpBorder)
        .Property("DownBorder", &ArtFont::DownBorder, &ArtFont::SetDownBorder)
        .Method("UpdateValue", &ArtFont::UpdateValue);
}
