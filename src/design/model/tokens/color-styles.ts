/* Colour styles: tokens in the default mode whose value is a colour. */
import { TEXT_STYLE_TOKEN } from "@shared/design/text-styles";
import { firstFreeName, styleSlug } from "./style-names";
import { tokenTables } from "./token-modes";

const COLOR =
  /^(?:(?:#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})|white|black|transparent)$|(?:rgba?|hsla?|hwb|(?:ok)?l(?:ab|ch)|color|color-mix)\()/i;
const COLOR_PREFIX = "--color-";

export interface ColorStyle {
  readonly token: string;
  readonly value: string;
  /** Whether the value comes from the default mode. */
  readonly inherited: boolean;
}

export function isColorValue(value: string): boolean {
  return COLOR.test(value.trim());
}

/** Returns the colour styles with their values in a mode. */
export function colorStylesOf(tokens: string, mode = ""): ColorStyle[] {
  const { defaults, byMode } = tokenTables(tokens);
  const own = mode ? byMode.get(mode) : undefined;
  return [...defaults]
    .filter(([token, value]) => isColorValue(value) && !TEXT_STYLE_TOKEN.test(token))
    .map(([token, value]) => ({ token, value: own?.get(token) ?? value, inherited: own?.has(token) === false }));
}

export function freeColorToken(tokens: string, name: string, except?: string): string {
  const { defaults } = tokenTables(tokens);
  return firstFreeName(COLOR_PREFIX + styleSlug(name), (token) => token !== except && defaults.has(token));
}

/**
 * Returns the token name for a renamed colour style. The name gets the "--color-" prefix, unless the old token had none
 * and the name without it is free.
 */
export function renamedColorToken(tokens: string, token: string, name: string): string {
  const bare = `--${styleSlug(name)}`;
  const isFree = bare === token || !tokenTables(tokens).defaults.has(bare);
  const renamed = !token.startsWith(COLOR_PREFIX) && isFree ? bare : freeColorToken(tokens, name, token);
  return TEXT_STYLE_TOKEN.test(renamed) ? token : renamed;
}
