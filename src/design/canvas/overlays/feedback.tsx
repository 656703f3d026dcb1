import { toScreenBox, toScreenPoint } from "../../model/viewport";
import { CanvasLines, DistanceMarks, SPACING_COLOR } from "./marks";
import { ACCENT_PILL, boxStyle, type OverlayProps } from "./overlay-props";

const LABEL_OFFSET_PX = 14;

export function GestureMarks({ view, gesture }: OverlayProps) {
  if (!gesture) return null;
  const { insertionLine, area, snapLines, gapMarks, label } = gesture;
  const labelAt = label && toScreenPoint(label.at, view);
  return (
    <>
      {insertionLine && (
        <div
          data-overlay="insertion"
          className="rounded-full bg-accent"
          style={boxStyle(toScreenBox(insertionLine, view))}
        />
      )}
      {area && <div className="border border-accent bg-accent/10" style={boxStyle(toScreenBox(area, view))} />}
      <CanvasLines lines={snapLines} view={view} />
      <DistanceMarks marks={gapMarks} view={view} color={SPACING_COLOR} />
      {labelAt && (
        <div className={ACCENT_PILL} style={{ left: labelAt.x + LABEL_OFFSET_PX, top: labelAt.y + LABEL_OFFSET_PX }}>
          {label.text}
        </div>
      )}
    </>
  );
}

export function AltDistances({ view, boxes: { distances } }: OverlayProps) {
  return (
    <>
      <CanvasLines lines={distances?.helpers} view={view} isDashed />
      <DistanceMarks marks={distances?.marks} view={view} />
    </>
  );
}
