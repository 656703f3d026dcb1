import { type Axis, type Box, CROSS_AXIS, centerOf, type Point } from "../../model/geometry";
import { gapsAlongAxis, gapsBetweenRows } from "../../model/spacing/even-spacing";
import { type FrameSpacing, paddingBand, SIDES, type Side } from "../../model/spacing/frame-spacing";
import type { SpacingLayout } from "../../model/spacing/spacing-layout";

/**
 * The minimum thickness on the screen, in pixels, of the area in whose centre a padding handle is placed. It keeps the
 * handle away from the resize handles.
 */
const MIN_BAND_PX = 18;

/** The handles that change the same value. Boxes and points are in page coordinates. */
export interface HandleGroup {
  /** The name of the value: the axis of a gap or the side of a padding. */
  readonly name: Axis | Side;
  readonly dragAxis: Axis;
  readonly title: string;
  readonly spaces: readonly Box[];
  readonly points: readonly Point[];
  readonly isShaded?: boolean;
  readonly label?: string;
}

export function handleGroupsOf(layout: SpacingLayout, zoom: number): HandleGroup[] {
  switch (layout.kind) {
    case "frame":
      return [...SIDES.map((side) => paddingGroup(layout, side, zoom)), ...frameGapGroups(layout)];
    case "run": {
      const title = "Spacing between the selected layers (drag to change every gap; Shift steps by 10)";
      return [gapGroup(layout.axis, gapsAlongAxis(layout.items, layout.axis), title, true)];
    }
    case "grid": {
      const across = "Spacing across the selected layers (drag to change every gap in the rows; Shift steps by 10)";
      const down = "Spacing between the rows (drag to change every row gap; Shift steps by 10)";
      const columnGaps = layout.rows.flatMap((row) => gapsAlongAxis(row, "x"));
      return [gapGroup("x", columnGaps, across, true), gapGroup("y", gapsBetweenRows(layout.rows, "x"), down, true)];
    }
  }
}

function gapGroup(axis: Axis, spaces: readonly Box[], title: string, isShaded = false): HandleGroup {
  return { name: axis, dragAxis: axis, title, spaces, points: spaces.map(centerOf), isShaded };
}

function frameGapGroups({ axis, lines, gap, isAuto }: FrameSpacing): HandleGroup[] {
  const spaces = lines.flatMap((line) => gapsAlongAxis(line, axis));
  const label = `Auto ${Math.round(gap)}`;
  const autoTitle = `${label}: the space-between gap, worked out. Click or drag to set a gap instead`;
  return [
    isAuto
      ? { ...gapGroup(axis, spaces, autoTitle, true), label }
      : gapGroup(axis, spaces, "Gap (drag; Shift steps by 10)"),
    gapGroup(CROSS_AXIS[axis], gapsBetweenRows(lines, axis), "Gap between lines (drag; Shift steps by 10)"),
  ];
}

function paddingGroup(layout: FrameSpacing, side: Side, zoom: number): HandleGroup {
  return {
    name: side,
    dragAxis: side === "left" || side === "right" ? "x" : "y",
    title: `Padding ${side} (drag; Alt sets every side, Shift steps by 10): ${layout.padding[side]}`,
    spaces: [paddingBand(layout, side)],
    points: [centerOf(paddingBand(layout, side, MIN_BAND_PX / zoom))],
  };
}
