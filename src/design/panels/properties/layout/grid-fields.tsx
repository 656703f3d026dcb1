import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
  StretchHorizontal,
  StretchVertical,
} from "lucide-react";
import { SegmentedControl } from "@/ui";
import { alignKeyword, flexGapValue, gapValues } from "../../../model/layout/flex";
import { gridColumnsCss, gridColumnsText, gridSpanCss, gridSpanOf } from "../../../model/layout/grid";
import { FieldLabel } from "../../controls/field-box";
import { NumberField } from "../../controls/number-fields";
import { FieldPairs, Note } from "../section";
import type { StyleSectionProps } from "../section-props";

const TRACKS = [
  { label: "Columns", placeholder: "1", property: "grid-template-columns", keyName: "cols" },
  { label: "Rows", placeholder: "Auto", property: "grid-template-rows", keyName: "rows" },
];

const GAPS = [
  { label: "Col gap", direction: "column" },
  { label: "Row gap", direction: "row" },
] as const;

const CELL_ALIGNMENTS = [
  {
    label: "Across",
    property: "justify-items",
    keyName: "ji",
    options: [
      { value: "start", label: <AlignStartVertical />, title: "Left of each cell" },
      { value: "center", label: <AlignCenterVertical />, title: "Center of each cell" },
      { value: "end", label: <AlignEndVertical />, title: "Right of each cell" },
      { value: "stretch", label: <StretchHorizontal />, title: "Fill each cell's width" },
    ],
  },
  {
    label: "Down",
    property: "align-items",
    keyName: "ai",
    options: [
      { value: "start", label: <AlignStartHorizontal />, title: "Top of each cell" },
      { value: "center", label: <AlignCenterHorizontal />, title: "Middle of each cell" },
      { value: "end", label: <AlignEndHorizontal />, title: "Bottom of each cell" },
      { value: "stretch", label: <StretchVertical />, title: "Fill each cell's height" },
    ],
  },
];

const SPANS = [
  { label: "Col span", property: "grid-column", keyName: "col-span" },
  { label: "Row span", property: "grid-row", keyName: "row-span" },
];

export function GridTracksSection({ node: { id, style }, onStyle }: StyleSectionProps) {
  const gaps = gapValues(style);

  function setGap(direction: "column" | "row", value: string | null) {
    const next = { ...gaps, [direction]: value ?? "" };
    onStyle(
      { gap: null, "column-gap": flexGapValue(next.column), "row-gap": flexGapValue(next.row) },
      `${direction}-gap:${id}`,
    );
  }

  return (
    <>
      <FieldPairs>
        {TRACKS.map(({ property, keyName, ...fieldProps }) => (
          <NumberField
            key={property}
            {...fieldProps}
            value={gridColumnsText(style[property])}
            onCommit={(text) => onStyle({ [property]: gridColumnsCss(text ?? "") }, `${keyName}:${id}`)}
          />
        ))}
        {GAPS.map(({ label, direction }) => (
          <NumberField
            key={direction}
            px
            label={label}
            placeholder="0"
            value={gaps[direction]}
            onCommit={(value) => setGap(direction, value)}
          />
        ))}
      </FieldPairs>
      <Note>A number makes equal columns; or list sizes, like 1fr 1fr 200px.</Note>
      {CELL_ALIGNMENTS.map(({ label, property, keyName, options }) => (
        <div key={property} className="grid grid-cols-[3rem_1fr] text-sm">
          <FieldLabel>{label}</FieldLabel>
          <SegmentedControl<string>
            variant="dense"
            label={label}
            options={options}
            value={alignKeyword(style[property])}
            onChange={(value) => onStyle({ [property]: value === "stretch" ? null : value }, `${keyName}:${id}`)}
          />
        </div>
      ))}
    </>
  );
}

export function GridSpanFields({ node: { id, style }, onStyle }: StyleSectionProps) {
  return (
    <FieldPairs>
      {SPANS.map(({ label, property, keyName }) => (
        <NumberField
          key={property}
          label={label}
          placeholder="1"
          value={style[property] && String(gridSpanOf(style[property]))}
          onCommit={(text) => onStyle({ [property]: gridSpanCss(Number(text), style[property]) }, `${keyName}:${id}`)}
        />
      ))}
    </FieldPairs>
  );
}
