import { escapeAttribute } from "../../values/escape-html";

const ENTITIES = new Map(
  Object.entries({
    amp: "&",
    lt: "<",
    gt: ">",
    quot: '"',
    apos: "'",
    nbsp: "\u00a0",
    copy: "©",
    reg: "®",
    mdash: "—",
    ndash: "–",
    hellip: "…",
    middot: "·",
    rsquo: "’",
    lsquo: "‘",
    rdquo: "”",
    ldquo: "“",
    times: "×",
    rarr: "→",
    larr: "←",
    bull: "•",
  }),
);

const MAX_CODE_POINT = 0x10ffff;

/** Decodes numeric and common named character references; the others stay as written. */
export function decodeEntities(text: string): string {
  return text.replace(/&(?:#(x[0-9a-f]+|\d+)|([a-z]+));/gi, (reference, digits?: string, name = "") => {
    if (!digits) return ENTITIES.get(name.toLowerCase()) ?? reference;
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
