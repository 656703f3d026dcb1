export interface FontChoice {
  readonly name: string;
  /** The generic CSS family to fall back to. */
  readonly generic: "sans-serif" | "serif" | "monospace" | "cursive";
}

/** The web fonts in the font picker, in display order. Other families of the font service can be loaded too. */
export const GOOGLE_FONTS: readonly FontChoice[] = [
  ...fontChoices(
    "sans-serif",
    `Inter, Roboto, Open Sans, Lato, Montserrat, Poppins, Geist, DM Sans, Manrope, Plus Jakarta Sans, Space Grotesk,
    IBM Plex Sans, Work Sans, Nunito, Nunito Sans, Raleway, Rubik, Outfit, Figtree, Mulish, Source Sans 3, Noto Sans,
    Barlow, Lexend, Sora, Urbanist, Onest, Albert Sans, Archivo, Hanken Grotesk, Schibsted Grotesk,
    Bricolage Grotesque, Instrument Sans, Red Hat Display, Public Sans, Karla, Josefin Sans, Quicksand, Fira Sans,
    Ubuntu, Roboto Flex, Oswald, Kanit`,
  ),
  ...fontChoices(
    "serif",
    `Playfair Display, Instrument Serif, Fraunces, Merriweather, Lora, EB Garamond, Cormorant Garamond,
    Libre Baskerville, Crimson Pro, DM Serif Display, Source Serif 4, Noto Serif, PT Serif, Newsreader, Bodoni Moda,
    Spectral, Young Serif`,
  ),
  ...fontChoices(
    "monospace",
    "JetBrains Mono, Geist Mono, Fira Code, IBM Plex Mono, Roboto Mono, Space Mono, Source Code Pro, DM Mono",
  ),
  ...fontChoices("sans-serif", "Bebas Neue, Anton, Archivo Black, Syne, Unbounded"),
  ...fontChoices("serif", "Abril Fatface"),
  ...fontChoices("sans-serif", "Righteous"),
  ...fontChoices("cursive", "Caveat, Dancing Script, Pacifico, Permanent Marker"),
];

/** The operating systems' fonts in the font picker. Each is listed only if it is installed. */
export const PLATFORM_FONTS: readonly FontChoice[] = [
  ...fontChoices(
    "sans-serif",
    "system-ui, -apple-system, SF Pro Text, SF Pro Display, Segoe UI, Helvetica Neue, Arial",
  ),
  ...fontChoices("serif", "Georgia, Times New Roman"),
  ...fontChoices("monospace", "ui-monospace, Menlo, Consolas"),
];

/** The families for which the font service rejects a request that names weights. In lower case. */
export const ONE_WEIGHT: ReadonlySet<string> = new Set(
  splitNames(`instrument serif, dm serif display, bebas neue, anton, archivo black, abril fatface, righteous, pacifico,
    permanent marker, young serif`),
);

const GENERIC = new Set(
  splitNames(`serif, sans-serif, monospace, cursive, fantasy, math, emoji, fangsong, system-ui, ui-sans-serif, ui-serif,
    ui-monospace, ui-rounded, -apple-system, blinkmacsystemfont, inherit, initial, unset, revert, revert-layer`),
);

const PLATFORM = new Set([
  ...PLATFORM_FONTS.map(({ name }) => name.toLowerCase()),
  ...splitNames(`sf pro, sf pro rounded, sf compact, sf mono, new york, helvetica, times, courier, courier new, verdana,
    tahoma, trebuchet ms, segoe ui variable, segoe ui emoji, monaco, impact, lucida grande, avenir, avenir next,
    palatino, garamond, calibri, cambria, optima, futura, gill sans, baskerville, didot, american typewriter,
    comic sans ms, arial black, apple color emoji, noto color emoji`),
]);

const CATALOG = new Map(GOOGLE_FONTS.map((font) => [font.name.toLowerCase(), font]));
const LOADABLE_NAME = /^[\p{L}\p{N} '-]{1,80}$/u;
const FAMILY = /\s*(?:"([^"]*)"|'([^']*)'|([^,]*))\s*(?:,|$)/g;

export function isGoogleFont(name: string): boolean {
  return CATALOG.has(name.toLowerCase());
}

/** Returns the unquoted family names in a `font-family` value. */
export function fontFamilies(value = ""): string[] {
  return [...value.matchAll(FAMILY)]
    .map((match) => (match[1] ?? match[2] ?? match[3] ?? "").trim().replace(/\s+/g, " "))
    .filter(Boolean);
}

/** Whether the family may be requested from the font service. */
export function mayLoad(name: string): boolean {
  const key = name.toLowerCase();
  return LOADABLE_NAME.test(key) && !GENERIC.has(key) && !PLATFORM.has(key);
}

/** Returns the `font-family` value for a family chosen by name; empty for a blank name. */
export function fontStack(typed: string): string {
  const name = typed.replace(/["';{}<>]/g, "").trim();
  if (!name || GENERIC.has(name.toLowerCase())) return name;
  return `${/\s|^\d/.test(name) ? `"${name}"` : name}, ${genericFamilyOf(name.toLowerCase())}`;
}

function genericFamilyOf(key: string): FontChoice["generic"] {
  const known = CATALOG.get(key) ?? PLATFORM_FONTS.find(({ name }) => name.toLowerCase() === key);
  if (known) return known.generic;
  if (/mono|code/.test(key)) return "monospace";
  return key.includes("serif") && !key.includes("sans") ? "serif" : "sans-serif";
}

function fontChoices(generic: FontChoice["generic"], list: string): FontChoice[] {
  return splitNames(list).map((name) => ({ name, generic }));
}

function splitNames(list: string): string[] {
  return list.split(/,\s*/);
}
