import { Minus, Plus, RotateCcw } from "lucide-react";
import { useReducedMotion } from "@/lib/motion/reduced-motion";
import { Button } from "@/ui";
import { findLayerElement } from "../../../canvas/measure";
import {
  ANIMATION_PRESETS,
  type AnimationChoice,
  animationCss,
  animationPresetOf,
  defaultAnimation,
} from "../../../model/animation-presets";
import { IconToggle, SwitchRow } from "../../controls/choice-fields";
import { FIELD_BOX, FieldInput, FieldLabel } from "../../controls/field-box";
import { useTextDraft } from "../../controls/use-text-draft";
import { FieldPairs, Note, Section } from "../section";
import type { BoardSectionProps } from "../section-props";

export function AnimationSection({ board, node: { id, style }, onStyle }: BoardSectionProps) {
  const isMotionReduced = useReducedMotion();
  const writeAnimation = (choice: AnimationChoice, step: string) =>
    onStyle({ animation: animationCss(choice) }, `anim:${step}:${id}`);
  if (!style.animation) {
    const addAnimation = () => writeAnimation(defaultAnimation("fade-in"), "add");
    return (
      <Section
        title="Animation"
        action={<IconToggle label="Add an animation" icon={<Plus />} onClick={addAnimation} />}
      >
        <Note>Make this layer move. Video export records it.</Note>
      </Section>
    );
  }

  const choice = animationPresetOf(style.animation);
  const actions = (
    <>
      <IconToggle
        label="Replay"
        icon={<RotateCcw />}
        onClick={() => replayAnimations(findLayerElement(board.id, id))}
      />
      <IconToggle
        label="Remove animation"
        icon={<Minus />}
        onClick={() => onStyle({ animation: null }, `anim:${id}`)}
      />
    </>
  );
  return (
    <Section title="Animation" action={actions}>
      {choice ? (
        <PresetControls choice={choice} onChange={writeAnimation} />
      ) : (
        <code className="wrap-anywhere font-mono text-xs">{style.animation}</code>
      )}
      {isMotionReduced && (
        <Note>It stays still here, because your system reduces motion. Video export records it.</Note>
      )}
    </Section>
  );
}

function replayAnimations(element: Element | null): void {
  for (const animation of element?.getAnimations() ?? []) {
    animation.cancel();
    animation.play();
  }
}

interface PresetControlsProps {
  readonly choice: AnimationChoice;
  readonly onChange: (choice: AnimationChoice, step: string) => void;
}

function PresetControls({ choice, onChange }: PresetControlsProps) {
  return (
    <>
      <div className="grid grid-cols-3 gap-1 text-sm">
        {ANIMATION_PRESETS.map(({ id, label }) => (
          <Button
            key={id}
            variant={id === choice.preset ? "raised" : "plain"}
            aria-pressed={id === choice.preset}
            onClick={() => onChange({ ...defaultAnimation(id), delay: choice.delay }, "preset")}
          >
            {label}
          </Button>
        ))}
      </div>
      <FieldPairs>
        <MillisecondsField
          label="Time"
          value={choice.duration}
          onCommit={(duration) => onChange({ ...choice, duration }, "time")}
        />
        <MillisecondsField
          label="Delay"
          value={choice.delay}
          onCommit={(delay) => onChange({ ...choice, delay }, "delay")}
        />
      </FieldPairs>
      <SwitchRow label="Loop" checked={choice.loop} onChange={(loop) => onChange({ ...choice, loop }, "loop")} />
    </>
  );
}

interface MillisecondsFieldProps {
  readonly label: string;
  readonly value: number;
  readonly onCommit: (milliseconds: number) => void;
}

function MillisecondsField({ label, value, onCommit }: MillisecondsFieldProps) {
  const draft = useTextDraft(String(value), (text) => {
    const time = Math.round(Number(text));
    if (text !== "" && Number.isFinite(time) && time >= 0 && time !== value) onCommit(time);
  });
  return (
    <div className={FIELD_BOX}>
      <FieldLabel>{label}</FieldLabel>
      <FieldInput aria-label={`${label} in milliseconds`} inputMode="numeric" {...draft} />
      <FieldLabel>ms</FieldLabel>
    </div>
  );
}
