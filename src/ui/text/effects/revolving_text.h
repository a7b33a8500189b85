// A line that runs through a frame without end: the text and a copy of it slide to the left, one behind the other, and
// each jumps back behind the other when it has left. The frame is the component's object, the text a child of it; both
// have their pivots in the middle.
#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/text.h"

class ARevolvingText : public tessel::Component {
public:
    tessel::Ref<tessel::Text> RevolvingTarget;
    float Spacing = 0; // the least gap between the two
    float Speed = 0;   // units a second; without one they stand at their start

protected:
    bool HasTarget() const; // one that can be copied into the frame
    void ReportFaults() const;
    tessel::Text* MakeCopy();
    void Revolve(float frameWidth, float textWidth);
    void Stop();

    tessel::Ref<tessel::Text> textCopy; // made once

private:
    friend void DescribeRevolvingTexts();
    void Slide(std::shared_ptr<tessel::Tween>& tweener, tessel::Transform& text, float restart, float end);

    std::shared_ptr<tessel::Tween> tweenerTarget, tweenerCopy;
};

// Begins at its start, whatever the text's width.
class RevolvingText : public ARevolvingText {
public:
    void OnStart() override;
};

// Moves only a text that does not fit, and begins anew whenever it is enabled or asked to.
class RevolvingTextWithDynamicScroll : public ARevolvingText {
public:
    void OnRefreshRevolving();

    void OnCreate() override { Refresh(); }
    void OnEnable() override { Refresh(); }
    void OnStart() override { OnRefreshRevolving(); }

    bool useMaxWidth = false; // the frame asks for the text's width, up to maxWidth
    float maxWidth = 200;

private:
    void Refresh();
};

void DescribeRevolvingTexts();
