import type { AnchorBox, AnchorPlace, Size } from "./anchors";

/** The side of the anchor on which the card should be. */
export type CardPlacement = "above" | "below" | "right";

/**
 * The side on which the card is placed. With "insideTop" or "insideBottom", the card covers a right corner of an anchor
 * that has no free space around it.
 */
export type CardSide = CardPlacement | "insideTop" | "insideBottom";

export interface CardPlace {
  readonly side: CardSide;
  readonly left: number;
  /** The card's lower edge if it is above the anchor or inside its bottom, else its upper edge. */
  readonly y: number;
  readonly width: number;
}

const TOUR_CARD_WIDTH = 320;
/** The gap between the highlighted box and the card. The card also keeps this distance from the window's edges. */
const TOUR_MARGIN = 12;
/** The minimum free height for placing the card above or below the box. */
const MIN_HEIGHT = 140;
/** How far a card beside the box starts above the box's middle, unless that is too near to the window's bottom. */
const RISE_ABOVE_MIDDLE = 70;
const MIN_HEIGHT_BESIDE = 180;
const INSET = 24;

export function placeCard({ box, viewport }: AnchorPlace, placement: CardPlacement): CardPlace {
  const { x, y, w, h } = box;
  const width = Math.min(TOUR_CARD_WIDTH, viewport.width - 2 * TOUR_MARGIN);
  const right = x + w + TOUR_MARGIN;
  if (placement === "right" && right + width <= viewport.width - TOUR_MARGIN) {
    const top = Math.min(y + h / 2 - RISE_ABOVE_MIDDLE, viewport.height - MIN_HEIGHT_BESIDE);
    return { side: "right", left: right, y: Math.max(TOUR_MARGIN, top), width };
  }

  const withinWindow = (left: number) => Math.max(TOUR_MARGIN, Math.min(left, viewport.width - width - TOUR_MARGIN));
  const above = y - TOUR_MARGIN;
  const below = viewport.height - (y + h) - TOUR_MARGIN;
  if (above < MIN_HEIGHT && below < MIN_HEIGHT) {
    const left = withinWindow(x + w - width - INSET);
    // At the top of a narrow panel, the card would cover the panel's title.
    return w < 2 * width
      ? { side: "insideBottom", left, y: Math.min(viewport.height - TOUR_MARGIN, y + h - INSET), width }
      : { side: "insideTop", left, y: Math.max(TOUR_MARGIN, y + INSET), width };
  }
  const fitsBelow = placement === "below" ? below >= MIN_HEIGHT || above < below : above < MIN_HEIGHT && below > above;
  return fitsBelow
    ? { side: "below", left: withinWindow(x), y: y + h + TOUR_MARGIN, width }
    : { side: "above", left: withinWindow(x), y: above, width };
}

/** The corner radius of the highlighted box. */
export const SPOT_RADIUS = 14;

/** A clip path that covers the window except for the box. Two of these can be interpolated. */
export function spotlightClipPath({ x, y, w, h }: AnchorBox, { width, height }: Size): string {
  const radius = Math.min(SPOT_RADIUS, w / 2, h / 2);
  const cornerArc = (right: number, down: number) => `a${radius} ${radius} 0 0 0 ${right * radius} ${down * radius}`;
  const [across, along] = [w - 2 * radius, h - 2 * radius];
  const hole = [
    `M${x} ${y + radius}v${along}${cornerArc(1, 1)}h${across}${cornerArc(1, -1)}`,
    `v${-along}${cornerArc(-1, -1)}h${-across}${cornerArc(-1, 1)}Z`,
  ];
  return `path(evenodd, "M0 0H${width}V${height}H0Z${hole.join("")}")`;
}
