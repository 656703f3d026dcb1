import { BODY_FIT } from "../bodies";
import { FACE_BOX } from "../face/frames";
import { bodyMotionTransform, scaleAbout } from "./body-motion";
import type { FlatLook } from "./mascot-life";
import { type FaceLines, write } from "./paint-face";
import { drawConfetti, drawTrails } from "./particles";
import { STATE_MOTIONS } from "./state-motions";
import { SYMBOL_OUTLINES, symbolOpacity } from "./symbols";

/** The parts of the picture that are drawn again and again. */
export interface MascotParts extends FaceLines {
  /** Moves, with the content and the symbol inside. */
  readonly body: Element;
  /** What gives way to the symbol. */
  readonly content: Element;
  readonly symbol: Element;
  readonly trails: Element;
  readonly confetti: Element;
}

export function partsOf(picture: Element): MascotParts {
  const part = (name: keyof MascotParts): Element => {
    const element = picture.querySelector(`[data-part="${name}"]`);
    if (!element) throw new Error(`A mascot without ${name}`);
    return element;
  };
  return {
    leftEye: part("leftEye"),
    rightEye: part("rightEye"),
    mouth: part("mouth"),
    body: part("body"),
    content: part("content"),
    symbol: part("symbol"),
    trails: part("trails"),
    confetti: part("confetti"),
  };
}

/** Draws all but the face, as it is so many milliseconds into the state. */
export function paintMascot(parts: MascotParts, look: FlatLook, elapsed: number): void {
  const { body, trails, confetti, symbol } = STATE_MOTIONS[look.state];
  const isStill = look.isPaused || look.isCalm;
  write(parts.body, {
    transform: bodyMotionTransform(isStill ? { tilt: body.tilt } : body, elapsed, look.strength),
  });
  const flies = !isStill && look.strength > 0;
  if (flies && trails) drawTrails(parts.trails, trails, elapsed, look.strength);
  else empty(parts.trails);
  if (flies && confetti) drawConfetti(parts.confetti, confetti, elapsed, look.strength);
  else empty(parts.confetti);

  const opacity = symbol && !look.isPaused ? symbolOpacity(symbol, elapsed) : 0;
  write(parts.content, { opacity: String(1 - opacity) });
  write(parts.symbol, { opacity: String(opacity) });
  if (!symbol || opacity === 0) return;
  write(parts.symbol, {
    d: SYMBOL_OUTLINES[symbol.name],
    transform: `${scaleAbout(FACE_BOX / 2, 0.72 + 0.28 * opacity)} ${BODY_FIT}`,
  });
}

function empty(group: Element): void {
  if (group.firstChild) group.replaceChildren();
}
