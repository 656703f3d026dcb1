import { BODY_FIT } from "../bodies";
import { FACE_BOX } from "../face/frames";
import { bodyMotionTransform, scaleAbout } from "./body-motion";
import type { FlatLook } from "./mascot-animator";
import { type FaceLines, setAttributes } from "./paint-face";
import { drawConfetti, drawOrbitTrails } from "./particles";
import { STATE_MOTIONS } from "./state-motions";
import { SYMBOL_OUTLINES, symbolOpacity } from "./symbols";

/** The SVG elements that the animation updates. */
export interface MascotParts extends FaceLines {
  /** The group that body motion transforms. It contains `content` and `symbol`. */
  readonly body: Element;
  /** The body shape and face, which fade out while the symbol is shown. */
  readonly content: Element;
  readonly symbol: Element;
  readonly trails: Element;
  readonly confetti: Element;
}

export function findMascotParts(picture: Element): MascotParts {
  const findPart = (name: keyof MascotParts): Element => {
    const element = picture.querySelector(`[data-part="${name}"]`);
    if (!element) throw new Error(`The mascot SVG has no ${name} element`);
    return element;
  };
  return {
    leftEye: findPart("leftEye"),
    rightEye: findPart("rightEye"),
    mouth: findPart("mouth"),
    body: findPart("body"),
    content: findPart("content"),
    symbol: findPart("symbol"),
    trails: findPart("trails"),
    confetti: findPart("confetti"),
  };
}

/**
 * Paints everything except the face: the body's motion, the particles and the symbol. `elapsed` is the time since the
 * state began, in milliseconds.
 */
export function paintMascot(parts: MascotParts, look: FlatLook, elapsed: number): void {
  const { body, trails, confetti, symbol } = STATE_MOTIONS[look.state];
  const isStill = look.isPaused || look.isCalm;
  setAttributes(parts.body, {
    transform: bodyMotionTransform(isStill ? { tilt: body.tilt } : body, elapsed),
  });
  if (!isStill && trails) drawOrbitTrails(parts.trails, trails, elapsed);
  else removeChildren(parts.trails);
  if (!isStill && confetti) drawConfetti(parts.confetti, confetti, elapsed);
  else removeChildren(parts.confetti);

  const opacity = symbol && !look.isPaused ? symbolOpacity(symbol, elapsed) : 0;
  setAttributes(parts.content, { opacity: String(1 - opacity) });
  setAttributes(parts.symbol, { opacity: String(opacity) });
  if (!symbol || opacity === 0) return;
  setAttributes(parts.symbol, {
    d: SYMBOL_OUTLINES[symbol.name],
    transform: `${scaleAbout(FACE_BOX / 2, 0.72 + 0.28 * opacity)} ${BODY_FIT}`,
  });
}

function removeChildren(group: Element): void {
  if (group.firstChild) group.replaceChildren();
}
