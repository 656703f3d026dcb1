import { safeStyleValue } from "../style";
import { DEFAULT_TOKEN_MODE, modeSelector, modeTokens, rootTokens, tokenModes } from "./token-blocks";

/** Rules that apply a design's tokens and modes to the elements that a selector names, and to nothing else in the page. */
export function scopedTokenCss(text: string, board = "[data-design-artboard]"): string {
  const defaults = rootTokens(text);
  const modes = tokenModes(text);
  return [
    ...rule(board, defaults),
    ...(modes.length > 0 ? rule(`${board} ${modeSelector(DEFAULT_TOKEN_MODE)}`, defaults) : []),
    ...modes.flatMap((mode) =>
      rule(`${board}${modeSelector(mode)}, ${board} ${modeSelector(mode)}`, modeTokens(text, mode)),
    ),
  ].join("\n");
}

/** tokens.css is outside input: a token is held to the rules of a layer's style, so it cannot load any address. */
function rule(selector: string, tokens: ReadonlyMap<string, string>): string[] {
  const body = [...tokens].flatMap(([name, value]) => (safeStyleValue(value) ? [`${name}: ${value};`] : []));
  return body.length > 0 ? [`${selector} { ${body.join(" ")} }`] : [];
}
