import { type OverlayProps, turnedBoxStyle } from "./overlay-props";

/**
 * The style of a solid outline. It is a ring shadow, because browsers round the width of outlines and borders down to
 * whole pixels.
 */
const SOLID_OUTLINE = "ring-[1.5px] ring-accent";

export function Outlines({ boxes: { parent, hover, selected } }: OverlayProps) {
  return (
    <>
      {parent && (
        <div
          data-overlay="parent"
          className="outline-dashed outline-1 outline-accent/55"
          style={turnedBoxStyle(parent)}
        />
      )}
      {hover && <div data-overlay="hover" className={`${SOLID_OUTLINE} opacity-70`} style={turnedBoxStyle(hover)} />}
      {selected.map((box, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: outlines have no identity and no state
        <div key={index} data-overlay="selected" className={SOLID_OUTLINE} style={turnedBoxStyle(box)} />
      ))}
    </>
  );
}
