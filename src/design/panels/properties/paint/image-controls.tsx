import { safeImageSource } from "@shared/design/style";
import { roundTo } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { leadingNumber } from "../../../model/css-values";
import type { Point } from "../../../model/geometry";
import { NineCellGrid } from "../../controls/nine-cell-grid";
import { NumberField } from "../../controls/number-fields";
import { LabeledTextField } from "../../controls/text-fields";

const POSITION_LABELS = [
  ["Top left", "Top", "Top right"],
  ["Left", "Center", "Right"],
  ["Bottom left", "Bottom", "Bottom right"],
] as const;

export function isHttpsAddress(text: string): boolean {
  return /^https:\/\//i.test(text);
}

interface ImageUrlFieldProps {
  readonly src: string;
  readonly autoFocus?: boolean;
  readonly onCommit: (src: string) => void;
}

/** A field for an image's https URL. Other sources are not shown and not accepted. */
export function ImageUrlField({ src, autoFocus, onCommit }: ImageUrlFieldProps) {
  return (
    <LabeledTextField
      autoFocus={autoFocus}
      label="URL"
      placeholder="https://"
      value={isHttpsAddress(src) ? src : ""}
      onCommit={(text) => isHttpsAddress(text) && safeImageSource(text) && onCommit(text)}
    />
  );
}

interface BackgroundPositionGridProps extends Point {
  readonly onChange: (position: Point) => void;
}

/** A grid to choose an image's position in its box. `x` and `y` are in percent. */
export function BackgroundPositionGrid({ x, y, onChange }: BackgroundPositionGridProps) {
  const percentOf = (text: string | null) => roundTo(clamp(leadingNumber(text) ?? 50, 0, 100));
  return (
    <div className="flex gap-2">
      <NineCellGrid
        label="Position"
        role="group"
        cellLabel={(column, row) => POSITION_LABELS[row][column]}
        isSelected={(column, row) => roundTo(x) === 50 * column && roundTo(y) === 50 * row}
        renderMark={() => <span className="size-2 rounded-full bg-accent" />}
        onPick={(column, row) => onChange({ x: 50 * column, y: 50 * row })}
      />
      <div className="flex min-w-0 flex-1 flex-col justify-center gap-2">
        <NumberField
          label="X %"
          placeholder="50"
          value={String(x)}
          onCommit={(text) => onChange({ x: percentOf(text), y })}
        />
        <NumberField
          label="Y %"
          placeholder="50"
          value={String(y)}
          onCommit={(text) => onChange({ x, y: percentOf(text) })}
        />
      </div>
    </div>
  );
}
