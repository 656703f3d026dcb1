import { safeStyleValue } from "../style";
import { DEFAULT_TOKEN_MODE, modeSelector, modeTokens, rootTokens, tokenModes } from "./token-blocks";

/** Returns rules that apply a design's tokens and modes only to the elements that match a selector. */
export function scopedTokenCss(text: string, board = "[data-design-artboard]"): string {
  const defaults = rootTokens(text);
  const modes = tokenModes(text);
  return [
    ...cssRule(board, defaults),
    ...(modes.length > 0 ? cssRule(`${board} ${modeSelector(DEFAULT_TOKEN_MODE)}`, defaults) : []),
    ...modes.flatMap((mode) =>
      cssRule(`${board}${modeSelector(mode)}, ${board} ${modeSelector(mode)}`, modeTokens(text, mode)),
    ),
  ].join("\n");
}

function cssRule(selector: string, tokens: ReadonlyMap<string, string>): string[] {
  const body = [...safeTokens(tokens)].map(([name, value]) => `${name}: ${value};`);
  return body.length > 0 ? [`${selector} { ${body.join(" ")} }`] : [];
}

/**
 * Makes the values of tokens safe in a page. tokens.css is untrusted, so they are validated like those of a layer's
 * style and cannot load any URL. Invalid ones are left out.
 */
export function safeTokens(tokens: ReadonlyMap<string, string>): ReadonlyMap<string, string> {
  const safe = new Map<string, string>();
  for (const [name, raw] of tokens) {
    const value = safeStyleValue(raw);
    if (value) safe.set(name, value);
  }
  return safe;
}
