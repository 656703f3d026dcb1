import { useState } from "react";
import { Popover, Tooltip, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { HueBar, SaturationSquare } from "./color-sliders";
import { FIELD_BOX, FieldInput, FieldLabel, Swatch } from "./field-box";
import { type Hsv, hexToHsv, hsvToHex } from "./hsv";
import { useUndoGesture } from "./use-undo-gesture";

const DEFAULT_FALLBACK_COLOR = "#191919";
const NO_COLOR_LABEL = "Default";

export interface ColorPreset {
  readonly label: string;
  /** The preset's colour; null for the preset that removes the colour. */
  readonly value: string | null;
}

export interface ColorPickerProps {
  readonly label: string;
  /** The current colour. Any value that is not a hexadecimal colour counts as no colour. */
  readonly value: string | null | undefined;
  /** The colour that the picker shows if there is none. */
  readonly fallback?: string;
  readonly presets?: readonly ColorPreset[];
  readonly onChange: (color: string | null) => void;
}

export function ColorPickerPopover({
  label,
  value,
  fallback = DEFAULT_FALLBACK_COLOR,
  presets = [],
  onChange,
}: ColorPickerProps) {
  const picker = usePopover("dialog");
  const current = value && hexToHsv(value) ? value : null;
  const text = current ?? NO_COLOR_LABEL;
  return (
    <>
      <button
        type="button"
        aria-label={`${label}: ${text}`}
        className={classNames(FIELD_BOX, "w-full")}
        {...picker.trigger}
      >
        <FieldLabel className="me-auto">{label}</FieldLabel>
        <Swatch color={current ?? fallback} />
        <span className="tabular-nums"> {text}</span>
      </button>
      <Popover label={`${label} color`} className="flex w-(--anchor-width) flex-col gap-3" {...picker.popover}>
        <ColorEditor current={current} fallback={fallback} onChange={onChange} />
        {presets.length > 0 && <Presets presets={presets} current={current} fallback={fallback} onChange={onChange} />}
      </Popover>
    </>
  );
}

interface PanelProps {
  readonly current: string | null;
  readonly fallback: string;
  readonly onChange: (color: string | null) => void;
}

function ColorEditor({ current, fallback, onChange }: PanelProps) {
  const given = hexToHsv(current) ?? hexToHsv(fallback) ?? { h: 0, s: 0, v: 0.1 };
  // Grey has no hue, so keep the picked position as long as it results in the current colour.
  const [picked, setPicked] = useState(given);
  const color = hsvToHex(picked) === hsvToHex(given) ? picked : given;
  const [typed, setTyped] = useState<string>();
  const typing = useUndoGesture();

  function pickColor(next: Hsv) {
    setPicked(next);
    onChange(hsvToHex(next));
  }

  function changeText(text: string) {
    setTyped(text);
    const next = hexToHsv(text);
    if (!next || hsvToHex(next) === current) return;
    typing.beforeCommit();
    pickColor(next);
  }

  return (
    <>
      <SaturationSquare color={color} onChange={pickColor} />
      <HueBar color={color} onChange={pickColor} />
      <div className={FIELD_BOX}>
        <Swatch color={hsvToHex(color)} />
        <FieldInput
          aria-label="Hex"
          placeholder={current ? undefined : NO_COLOR_LABEL}
          value={typed ?? current ?? ""}
          onChange={(event) => changeText(event.target.value)}
          onFocus={typing.begin}
          onBlur={() => {
            setTyped(undefined);
            typing.end();
          }}
        />
      </div>
    </>
  );
}

function Presets({ presets, current, fallback, onChange }: PanelProps & { readonly presets: readonly ColorPreset[] }) {
  return (
    <div className="grid grid-cols-[repeat(auto-fill,1.5rem)] justify-between gap-2">
      {presets.map(({ label, value }) => (
        <Tooltip key={label} text={label}>
          <button
            type="button"
            aria-label={label}
            aria-pressed={value === (current?.toLowerCase() ?? null)}
            className="relative rounded-xs ring-accent ring-offset-card aria-pressed:ring-2 aria-pressed:ring-offset-2"
            onClick={() => onChange(value)}
          >
            <Swatch color={value ?? fallback} className="size-6" />
            {value === null && <span className="absolute inset-x-0 top-1/2 h-px -rotate-45 bg-danger" />}
          </button>
        </Tooltip>
      ))}
    </div>
  );
}
