import { decodeNamedCharacterReference as decodeName } from "decode-named-character-reference";
import { escapeAttribute } from "../../values/escape-html";

const MAX_CODE_POINT = 0x10ffff;

/** Decodes numeric and named character references. Unknown ones, and those without a semicolon, stay as written. */
export function decodeEntities(text: string): string {
  return text.replace(/&(?:#(x[0-9a-f]+|\d+)|([a-z][a-z0-9]*));/gi, (reference, digits?: string, name = "") => {
    if (!digits) return decodeName(name) || decodeName(name.toLowerCase()) || reference;
    const codePoint = Number(`0${digits}`); // The leading zero turns "x41" into a hexadecimal literal.
    return codePoint > 0 && codePoint <= MAX_CODE_POINT ? String.fromCodePoint(codePoint) : reference;
  });
}

/** Formats attributes as markup, each with a leading space. Undefined ones are left out. */
export function attributeText(attributes: Readonly<Record<string, string | number | undefined>>): string {
  return Object.entries(attributes)
    .map(([name, value]) => (value === undefined ? "" : ` ${name}="${escapeAttribute(String(value))}"`))
    .join("");
}
