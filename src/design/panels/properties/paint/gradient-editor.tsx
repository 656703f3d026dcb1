import { roundTo } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { Minus, Plus } from "lucide-react";
import { useState } from "react";
import { SegmentedControl } from "@/ui";
import { leadingNumber } from "../../../model/css-values";
import { newGestureKey } from "../../../model/document/commit-keys";
import type { GradientFill } from "../../../model/paint/fills";
import { DEFAULT_ANGLES, type GradientStop, type GradientType, sortStops } from "../../../model/paint/gradients";
import { IconToggle } from "../../controls/choice-fields";
import { ColorField } from "../../controls/color-field";
import { FIELD_BOX, FieldInput, FieldLabel } from "../../controls/field-box";
import { NumberField } from "../../controls/number-fields";
import { useTextDraft } from "../../controls/use-text-draft";
import { Note } from "../section";
import type { FillEditorProps } from "./fill-editor-props";
import { StopBar } from "./stop-bar";

const TYPES = [
  { value: "linear", label: "Linear" },
  { value: "radial", label: "Radial" },
  { value: "angular", label: "Angular" },
] as const;
const MIN_STOPS = 2;

export function GradientEditor({ fill, id, onChange }: FillEditorProps<GradientFill>) {
  const { stops, type } = fill;
  const [chosenIndex, setChosenIndex] = useState(0);
  const current = Math.min(chosenIndex, stops.length - 1);
  const setStops = (next: readonly GradientStop[], key: string) => onChange({ ...fill, stops: next }, key);

  /** Inserts a stop at its sorted position and selects it. */
  function placeStop(stop: GradientStop, list: readonly GradientStop[], key: string) {
    const sorted = sortStops(list);
    setStops(sorted, key);
    setChosenIndex(sorted.indexOf(stop));
  }

  const addStop = (stop: GradientStop) => placeStop(stop, [...stops, stop], newGestureKey("stop"));
  const replaceStop = (index: number, stop: GradientStop, key: string) => placeStop(stop, stops.with(index, stop), key);

  function addBesideCurrent() {
    const [stop, neighbour] = [stops[current], stops[current + 1] ?? stops[current - 1]];
    addStop({ color: stop?.color ?? "#ffffff", at: stop && neighbour ? roundTo((stop.at + neighbour.at) / 2) : 50 });
  }

  function setType(next: GradientType) {
    const angle = next === type ? fill.angle : DEFAULT_ANGLES[next];
    onChange({ ...fill, type: next, angle, extra: undefined }, newGestureKey("gradient"));
  }

  function setAngle(text: string | null) {
    const degrees = leadingNumber(text) ?? DEFAULT_ANGLES[type];
    onChange({ ...fill, angle: roundTo(((degrees % 360) + 360) % 360) }, `angle:${id}`);
  }

  return (
    <>
      <SegmentedControl variant="dense" label="Gradient type" options={TYPES} value={type} onChange={setType} />
      <StopBar
        stops={stops}
        current={current}
        onSelect={setChosenIndex}
        onAdd={addStop}
        onDrag={(index, stop, key) => setStops(stops.with(index, stop), key)}
        onDrop={replaceStop}
      />
      <div className="-my-1 flex items-center justify-between">
        <Note>Stops</Note>
        <IconToggle label="Add a stop" icon={<Plus />} onClick={addBesideCurrent} />
      </div>
      {[...stops.entries()].map(([index, stop]) => (
        <fieldset
          key={index}
          className="grid min-w-0 grid-cols-[minmax(0,1fr)_4rem_auto] gap-1"
          onFocus={() => setChosenIndex(index)}
        >
          <ColorField
            label={`Stop ${index + 1}`}
            value={stop.color}
            onCommit={(color) => color && setStops(stops.with(index, { ...stop, color }), `stop:${id}:${index}`)}
          />
          <StopPositionField
            label={`Stop ${index + 1} position`}
            value={stop.at}
            onCommit={(at) => replaceStop(index, { ...stop, at }, `stopat:${id}:${index}`)}
          />
          <IconToggle
            label="Remove stop"
            icon={<Minus />}
            disabled={stops.length <= MIN_STOPS}
            onClick={() => setStops(stops.toSpliced(index, 1), newGestureKey("stop"))}
          />
        </fieldset>
      ))}
      {type !== "radial" && (
        <NumberField
          label="Angle"
          value={String(fill.angle)}
          placeholder={String(DEFAULT_ANGLES[type])}
          onCommit={setAngle}
        />
      )}
    </>
  );
}

interface StopPositionFieldProps {
  readonly label: string;
  readonly value: number;
  readonly onCommit: (percent: number) => void;
}

function StopPositionField({ label, value, onCommit }: StopPositionFieldProps) {
  const draft = useTextDraft(String(value), (text) => {
    const percent = leadingNumber(text);
    if (percent !== undefined) onCommit(clamp(percent, 0, 100));
  });
  return (
    <div className={FIELD_BOX}>
      <FieldInput aria-label={label} inputMode="decimal" {...draft} />
      <FieldLabel>%</FieldLabel>
    </div>
  );
}
