import { AlignHorizontalSpaceBetween, AlignVerticalSpaceBetween, ArrowDown, ArrowRight, TextWrap } from "lucide-react";
import { SegmentedControl } from "@/ui";
import { classNames } from "@/ui/class-names";
import { pxNumber } from "../../../model/css-values";
import { findParent } from "../../../model/layer-tree";
import {
  ALIGNMENTS,
  type Alignment,
  type FlexAlignment,
  flexAlignCss,
  flexAlignment,
  flexGapCss,
  flexGaps,
  isStackedByZ,
  setStackByZ,
} from "../../../model/layout/flex";
import { isRowDirection } from "../../../model/layout/frame-kinds";
import { setFrameLayoutStyle } from "../../../model/layout/size-modes";
import type { StylePatch } from "../../../model/style-patch";
import { IconToggle, SwitchRow } from "../../controls/choice-fields";
import { NineCellGrid } from "../../controls/nine-cell-grid";
import { NumberField } from "../../controls/number-fields";
import type { BoardSectionProps } from "../section-props";

const DIRECTIONS = [
  { value: "row", label: <ArrowRight />, title: "Row" },
  { value: "column", label: <ArrowDown />, title: "Column" },
  { value: "wrap", label: <TextWrap />, title: "Row that wraps" },
] as const;

const DIRECTION_STYLES = {
  row: { "flex-direction": "row", "flex-wrap": null },
  column: { "flex-direction": "column", "flex-wrap": null },
  wrap: { "flex-direction": "row", "flex-wrap": "wrap" },
} as const;

export function FlexLayoutSection({ tree, node, onStyle, onNode }: BoardSectionProps) {
  const { id, style } = node;
  const isRow = isRowDirection(style);
  const wraps = style["flex-wrap"]?.startsWith("wrap");
  const direction = isRow ? "row" : "column";
  const alignment = flexAlignment(style);
  const { between } = alignment;
  const gaps = flexGaps(style);
  const parent = findParent(tree, id)?.parent;
  const changeLayoutStyle = (patch: StylePatch, key: string) =>
    onNode((frame) => setFrameLayoutStyle(frame, patch, parent), key);
  const setGap = (gap: string | null) =>
    onStyle({ ...flexGapCss(style, { items: gap ?? "" }), ...(between && { "justify-content": null }) }, `gap:${id}`);

  return (
    <>
      <div className="flex gap-2">
        <div className="flex min-w-0 flex-1 flex-col gap-2">
          <SegmentedControl
            variant="dense"
            label="Direction"
            options={DIRECTIONS}
            value={wraps ? "wrap" : direction}
            onChange={(choice) => changeLayoutStyle(DIRECTION_STYLES[choice], `dir:${id}`)}
          />
          <div className="grid grid-cols-[minmax(0,1fr)_auto] gap-1">
            <NumberField
              px
              label="Gap"
              bindable={!between}
              value={between ? null : gaps.items}
              placeholder={between ? "Auto" : "0"}
              onCommit={setGap}
            />
            <IconToggle
              label={between ? "Auto gap: on (space between)" : "Auto gap (space between)"}
              icon={isRow ? <AlignHorizontalSpaceBetween /> : <AlignVerticalSpaceBetween />}
              active={between}
              onClick={() => onStyle({ "justify-content": between ? null : "space-between" }, `jc:${id}`)}
            />
          </div>
          {wraps && (
            <NumberField
              px
              label="Lines"
              value={gaps.lines}
              placeholder={String(pxNumber(gaps.items) ?? gaps.items ?? 0)}
              onCommit={(gap) => onStyle(flexGapCss(style, { lines: gap ?? gaps.items ?? "" }), `gap:${id}`)}
            />
          )}
        </div>
        <AlignmentGrid
          isRow={isRow}
          {...alignment}
          onPick={(x, y) => changeLayoutStyle(flexAlignCss(style, x, y), `align:${id}`)}
        />
      </div>
      {isRow && (
        <SwitchRow
          label="Text baselines"
          checked={alignment.baseline}
          onChange={(isOn) => changeLayoutStyle({ "align-items": isOn ? "baseline" : "flex-start" }, `align:${id}`)}
        />
      )}
      <SwitchRow
        label="First layer on top"
        detail="Earlier layers paint over later ones"
        checked={isStackedByZ(node)}
        onChange={(isOn) => onNode((frame) => setStackByZ(frame, isOn), `stack:${id}`)}
      />
    </>
  );
}

const ROW_NAMES = ["Top", "Middle", "Bottom"] as const;
const COLUMN_NAMES = ["left", "center", "right"] as const;
const BAR_ALIGNMENTS = ["items-start", "items-center", "items-end"] as const;
const BAR_LENGTHS = [10, 14, 8];

interface AlignmentGridProps extends FlexAlignment {
  readonly isRow: boolean;
  readonly onPick: (x: Alignment, y: Alignment) => void;
}

function AlignmentGrid({ isRow, x, y, between, onPick }: AlignmentGridProps) {
  return (
    <NineCellGrid
      label="Alignment"
      role="radiogroup"
      cellLabel={(column, row) => `${ROW_NAMES[row]} ${COLUMN_NAMES[column]}`}
      isSelected={(column, row) =>
        (ALIGNMENTS[column] === x || (between && isRow)) && (ALIGNMENTS[row] === y || (between && !isRow))
      }
      renderMark={(column, row) => (
        <span className={classNames("flex gap-0.5", !isRow && "flex-col", BAR_ALIGNMENTS[isRow ? row : column])}>
          {BAR_LENGTHS.map((length) => (
            <span
              key={length}
              className="size-0.75 rounded-full bg-accent"
              style={{ [isRow ? "height" : "width"]: length }}
            />
          ))}
        </span>
      )}
      onPick={(column, row) => onPick(ALIGNMENTS[column], ALIGNMENTS[row])}
    />
  );
}
