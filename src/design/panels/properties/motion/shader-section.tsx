import { SHADER_LIMITS, shaderFallback } from "@shared/design/shader";
import { type DesignShader, SHADER_PRESETS } from "@shared/design/types";
import { Minus, Plus } from "lucide-react";
import { classNames } from "@/ui/class-names";
import { newShader, SHADER_PRESET_LOOKS, withShader } from "../../../model/paint/shaders";
import { IconToggle } from "../../controls/choice-fields";
import { FieldLabel, Swatch } from "../../controls/field-box";
import { useUndoGesture } from "../../controls/use-undo-gesture";
import { Note, Section } from "../section";
import type { BoardSectionProps } from "../section-props";

const SHADER_SLIDERS = [
  { name: "speed", label: "Speed", step: 0.05, decimals: 1 },
  { name: "scale", label: "Scale", step: 0.05, decimals: 1 },
  { name: "intensity", label: "Intensity", step: 0.01, decimals: 2 },
] as const;
const MIN_COLORS = 2;
const MAX_COLORS = 4;

interface ShaderControlProps {
  readonly shader: DesignShader;
  /** Receives the changed shader. `control` is the name of the control in the commit key. */
  readonly onChange: (shader: DesignShader, control: string) => void;
}

export function ShaderSection({ node: { id, shader }, onNode }: BoardSectionProps) {
  const setShader = (next: DesignShader | null, key = `shader:${id}`) =>
    onNode((frame) => withShader(frame, next), key);
  if (!shader) {
    const add = <IconToggle label="Add a shader fill" icon={<Plus />} onClick={() => setShader(newShader("mesh"))} />;
    return (
      <Section title="Shader" action={add}>
        <Note>An animated fill behind this frame's layers.</Note>
      </Section>
    );
  }

  const controlProps: ShaderControlProps = {
    shader,
    onChange: (next, control) => setShader(next, `shader:${control}:${id}`),
  };
  return (
    <Section
      title="Shader"
      action={<IconToggle label="Remove shader" icon={<Minus />} onClick={() => setShader(null)} />}
    >
      <PresetButtons {...controlProps} />
      <ShaderColors {...controlProps} />
      <ShaderSliders {...controlProps} />
      <Note>Exports and code get a still gradient in these colors. Export a video to keep the motion.</Note>
    </Section>
  );
}

function PresetButtons({ shader, onChange }: ShaderControlProps) {
  return (
    <div className="grid grid-cols-5 gap-0.5">
      {SHADER_PRESETS.map((preset) => (
        <button
          key={preset}
          type="button"
          title={SHADER_PRESET_LOOKS[preset].label}
          aria-pressed={preset === shader.preset}
          className={classNames(
            "flex flex-col items-center gap-1 rounded-sm p-1 text-xs transition-colors",
            preset === shader.preset ? "bg-raised font-medium" : "text-ink-secondary hover:bg-raised",
          )}
          onClick={() => onChange(newShader(preset, shader), "preset")}
        >
          <Swatch color={shaderFallback({ ...shader, preset })} className="h-6 w-full" />
          {SHADER_PRESET_LOOKS[preset].label}
        </button>
      ))}
    </div>
  );
}

function ShaderColors({ shader, onChange }: ShaderControlProps) {
  const { colors } = shader;
  const setColors = (next: readonly string[], control = "colors") => onChange({ ...shader, colors: next }, control);
  return (
    <div className="flex h-control items-center gap-1 text-sm">
      <FieldLabel className="w-13">Colors</FieldLabel>
      {[...colors.entries()].map(([index, color]) => (
        <span key={index} className="relative rounded-xs outline-focus has-focus-visible:outline-2">
          <Swatch color={color} className="size-6" />
          <input
            type="color"
            aria-label={`Color ${index + 1}`}
            className="absolute inset-0 size-full cursor-pointer opacity-0"
            value={color}
            onChange={({ target }) => setColors(colors.with(index, target.value), `color${index}`)}
          />
        </span>
      ))}
      <span className="ms-auto -me-1.5 flex">
        {colors.length < MAX_COLORS && (
          <IconToggle label="Add a color" icon={<Plus />} onClick={() => setColors([...colors, ...colors.slice(-1)])} />
        )}
        {colors.length > MIN_COLORS && (
          <IconToggle label="Remove the last color" icon={<Minus />} onClick={() => setColors(colors.slice(0, -1))} />
        )}
      </span>
    </div>
  );
}

function ShaderSliders({ shader, onChange }: ShaderControlProps) {
  const gesture = useUndoGesture();
  return SHADER_SLIDERS.map(({ name, label, step, decimals }) => (
    <div key={name} className="flex h-6 items-center gap-1 text-sm">
      <FieldLabel className="w-13">{label}</FieldLabel>
      <input
        type="range"
        aria-label={label}
        className="h-6 min-w-0 flex-1 accent-accent"
        min={SHADER_LIMITS[name].min}
        max={SHADER_LIMITS[name].max}
        step={step}
        value={shader[name]}
        onPointerDown={gesture.begin}
        onPointerUp={gesture.end}
        onPointerCancel={gesture.end}
        onBlur={gesture.end}
        onChange={({ target }) => onChange({ ...shader, [name]: target.valueAsNumber }, name)}
      />
      <span className="w-7 text-end tabular-nums">{shader[name].toFixed(decimals)}</span>
    </div>
  ));
}
