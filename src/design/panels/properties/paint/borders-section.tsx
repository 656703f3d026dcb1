import { optionOrUndefined } from "@shared/design/values";
import { Plus } from "lucide-react";
import { leadingNumber, optionLabel } from "../../../model/css-values";
import { MIXED } from "../../../model/mixed-style";
import { moveItem } from "../../../model/move-item";
import { STROKE_STYLES, type StrokeLayer, strokesOf, strokesToCss } from "../../../model/paint/strokes";
import { DropdownField, IconToggle } from "../../controls/choice-fields";
import { ColorField } from "../../controls/color-field";
import { NumberField } from "../../controls/number-fields";
import { Note, Section } from "../section";
import type { StyleSectionProps } from "../section-props";
import { RowActions } from "./row-actions";

const FIRST_STROKE: StrokeLayer = { width: 1, style: "solid", color: "#e5e5e5" };
const FURTHER_STROKE: StrokeLayer = { width: 2, style: "solid", color: "#ffffff" };
const STYLE_OPTIONS = STROKE_STYLES.map((value) => ({ value, label: optionLabel(value) }));

export function BordersSection({ node, onStyle }: StyleSectionProps) {
  const strokes = strokesOf(node.style);
  const writeStrokes = (next: readonly StrokeLayer[]) => onStyle(strokesToCss(next, node.style), `border:${node.id}`);
  const add = (
    <IconToggle
      label={strokes.length === 0 ? "Add border" : "Add another border"}
      icon={<Plus />}
      onClick={() => writeStrokes([...strokes, strokes.length === 0 ? FIRST_STROKE : FURTHER_STROKE])}
    />
  );

  return (
    <Section title="Border" action={add}>
      {node.style.border === MIXED && <Note>{MIXED}</Note>}
      {[...strokes.entries()].map(([index, stroke]) => {
        const changeStroke = (fields: Partial<StrokeLayer>) =>
          writeStrokes(strokes.with(index, { ...stroke, ...fields }));
        return (
          <fieldset key={index} aria-label={`Border ${index + 1}`} className="flex min-w-0 flex-col gap-2">
            <div className="grid grid-cols-2 items-center gap-2">
              <NumberField
                label="Width"
                placeholder="1"
                value={String(stroke.width)}
                onCommit={(text) => changeStroke({ width: leadingNumber(text) ?? 0 })}
              />
              {index === 0 ? (
                <DropdownField
                  label="Border style"
                  value={stroke.style}
                  options={STYLE_OPTIONS}
                  onChange={(style) => changeStroke({ style: optionOrUndefined(STROKE_STYLES, style) ?? "solid" })}
                />
              ) : (
                <Note>Outside, solid</Note>
              )}
            </div>
            <div className="grid grid-cols-[minmax(0,1fr)_auto] gap-1">
              <ColorField
                label="Color"
                value={stroke.color}
                onCommit={(color) => changeStroke({ color: color ?? FIRST_STROKE.color })}
              />
              <RowActions
                what="border"
                index={index}
                count={strokes.length}
                onMove={(to) => writeStrokes(moveItem(strokes, index, to))}
                onRemove={() => writeStrokes(strokes.toSpliced(index, 1))}
              />
            </div>
          </fieldset>
        );
      })}
    </Section>
  );
}
