import { safeStyleValue } from "@shared/design/style";
import { DEFAULT_TOKEN_MODE, modeSelector, modeTokens, rootTokens, tokenModes } from "./token-blocks";

const BOARD = "[data-design-artboard]";

/** Rules that apply a design's tokens and modes to its boards, and to nothing else in the page. */
export function scopedTokenCss(text: string): string {
  const defaults = rootTokens(text);
  const modes = tokenModes(text);
  return [
    ...rule(BOARD, defaults),
    ...(modes.length > 0 ? rule(`${BOARD} ${modeSelector(DEFAULT_TOKEN_MODE)}`, defaults) : []),
    ...modes.flatMap((mode) =>
      rule(`${BOARD}${modeSelector(mode)}, ${BOARD} ${modeSelector(mode)}`, modeTokens(text, mode)),
    ),
  ].join("\n");
}

/** tokens.css is outside input: a token is held to the rules of a layer's style, so it cannot load any address. */
function rule(selector: string, tokens: ReadonlyMap<string, string>): string[] {
  const body = [...tokens].flatMap(([name, value]) => (safeStyleValue(value) ? [`${name}: ${value};`] : []));
  return body.length > 0 ? [`${selector} { ${body.join(" ")} }`] : [];
}
