import { type Box, boxesMeet, centerOf, endOf } from "../../model/geometry";
import type { TurnedBox } from "../measure";
import { markLabelBox } from "./marks";
import { ACCENT_PILL, type OverlayProps } from "./overlay-props";

const LABEL_HEIGHT = 18;

export function SizeLabel({ view, boxes: { handles, distances }, gesture }: OverlayProps) {
  if (!handles) return null;
  const marks = [...(gesture?.gapMarks ?? []), ...(distances?.marks ?? [])];
  const width = handles.sizeText.length * 6.5 + 12;
  const { x } = centerOf(handles.box);
  const label = { x: x - width / 2, y: lowestCorner(handles.box) + 8, width, height: LABEL_HEIGHT };
  const top = labelTopBelow(
    label,
    marks.map((mark) => markLabelBox(mark, view)),
  );
  return (
    <div data-overlay="size" className={`${ACCENT_PILL} -translate-x-1/2`} style={{ left: x, top }}>
      {handles.sizeText}
    </div>
  );
}

/** Returns the vertical position of the lowest corner of a rotated box. */
function lowestCorner(box: TurnedBox): number {
  const radians = (box.angle * Math.PI) / 180;
  return centerOf(box).y + (Math.abs(box.width * Math.sin(radians)) + Math.abs(box.height * Math.cos(radians))) / 2;
}

/** Returns the top of the label. The label moves down past the labels of distance marks that it would cover. */
function labelTopBelow(label: Box, obstacles: readonly Box[]): number {
  return obstacles
    .toSorted((a, b) => a.y - b.y)
    .reduce((y, obstacle) => (boxesMeet({ ...label, y }, obstacle) ? endOf(obstacle, "y") + 4 : y), label.y);
}
