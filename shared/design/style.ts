/*
 * Validates CSS for boards, which are rendered as live elements inside the app. There is no list of allowed properties,
 * so safety depends on this module: no accepted value can run a script, end its rule, or load anything but a safe image
 * source.
 */

import { isRecord } from "../values/is-record";
import { ASSET_SOURCE, ASSETS_DIR, assetSource, percentEncode } from "./folder-layout";
import { MAX_IMAGE_SRC, MAX_STYLE_PROPS, MAX_STYLE_VALUE } from "./limits";
import type { DesignStyle } from "./types";

const MAX_HREF = 2000;

const PROPERTY = /^(?:--[A-Za-z0-9-]{1,80}|-?[a-z][a-z0-9-]{0,60})$/;
/** Matches the properties whose values need a unit, unlike `line-height` and `tab-size`. */
const LENGTH_PROPERTY =
  /^(?!--)(?:.+-)?(?:(?:padding|margin|inset)(?:-.+)?|top|right|bottom|left|width|(?<!line-)height|gap|radius|(?<!tab-)size|spacing|indent|offset|basis)$/;
const UNSAFE_VALUE = /[<>{}]|javascript:|vbscript:|expression\s*\(|@import|behavior\s*:/i;
const URL_FUNCTION = /url\((?:\s*(['"])([^'"()]*)\1\s*|([^'"()]*))\)/gi;
/** Matches an escape in a function's name, such as `\75rl(`, which the browser reads as `url(`. */
const ESCAPED_FUNCTION = /\\(?:[0-9a-f]{1,6}(?:\r\n|\s)?|.)[\w-]*\(/is;
/**
 * Matches a function that loads a URL given as a plain string, also if the string comes from a variable or an
 * attribute.
 */
const STRING_ADDRESS = /\b(?:image-set|image|src)\(.*(?:['"]|(?:var|attr|env)\()/is;
const ASSET_ADDRESS = /(url\(\s*)(?:(["'])(assets\/.*?)\2|(assets\/[^'"()]*[^'"()\s]))/gis;
/** Matches the start of a quoted web or data URL of an image, up to the closing quote. */
const QUOTED_IMAGE = /(url\(\s*(["']))((?:https:\/\/|data:image\/)(?:\\.|(?!\2)[^\\])*)(?=\2\s*\))/gis;
const REMOTE_OR_INLINE_IMAGE = /^(?:https:\/\/|data:image\/(?:png|jpe?g|gif|webp|avif|svg\+xml)[;,])/i;
const SAFE_HREF = /^(?:(?:https?|mailto):|#)/i;

/**
 * Keeps the valid declarations in their order. Agents may write them as in React, so this converts camelCase names to
 * kebab-case, and numbers to pixels where CSS needs a length.
 */
export function normalizeStyle(raw: unknown): DesignStyle {
  const style: Record<string, string> = {};
  if (!isRecord(raw)) return style;
  let count = 0;
  for (const [key, rawValue] of Object.entries(raw)) {
    const name = key.startsWith("--") ? key : key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    if (!PROPERTY.test(name)) continue;
    const isLength = typeof rawValue === "number" && rawValue !== 0 && LENGTH_PROPERTY.test(name);
    const value = safeStyleValue(isLength ? `${rawValue}px` : rawValue);
    if (value === undefined) continue;
    style[name] = value;
    if (++count === MAX_STYLE_PROPS) break;
  }
  return style;
}

/**
 * Returns the trimmed CSS value, with open strings and brackets closed; undefined if it could do more than style an
 * element.
 */
export function safeStyleValue(raw: unknown): string | undefined {
  if (typeof raw !== "string" && typeof raw !== "number") return undefined;
  const trimmed = String(raw).trim();
  if (trimmed.length > MAX_STYLE_VALUE) return undefined;
  const value = encodeImageUrls(trimmed + missingClosers(trimmed));
  if (value === "" || value.length > MAX_STYLE_VALUE || UNSAFE_VALUE.test(value)) return undefined;
  if (!value.includes("(")) return value;
  const encoded = value.replace(
    ASSET_ADDRESS,
    (_match, start, quote = "", quoted, plain) => start + quote + assetSource(quoted ?? plain) + quote,
  );
  return loadsOnlySafeImages(encoded) ? encoded : undefined;
}

/**
 * Percent-encodes quotes, brackets and braces inside quoted image URLs, which the checks below refuse. Many style
 * sheets contain icons such as `url("data:image/svg+xml,<svg xmlns='…'>")`.
 */
function encodeImageUrls(value: string): string {
  return value.replace(QUOTED_IMAGE, (_match, start: string, _quote, address: string) => {
    const plain = address.replace(/\\(["'])/g, "$1");
    return start + plain.replace(/["'()<>{}]/g, percentEncode);
  });
}

const CLOSERS: Readonly<Record<string, string>> = { "(": ")", "[": "]", '"': '"', "'": "'", "/*": "*/", "\\": "\\" };

/**
 * Returns what closes the strings, brackets and comments that a CSS value leaves open. The browser closes them itself
 * at the end of a single value, but in a rule, they would contain the declarations that follow.
 */
export function missingClosers(value: string): string {
  if (!/["'([\\]|\/\*/.test(value)) return "";
  const closers: string[] = [];
  for (const [token] of value.matchAll(/url\([^'"()]*\)|\\[\s\S]|\/\*|\*\/|["'()[\]\n\\]/gi)) {
    const closer = closers.at(-1);
    const opened = CLOSERS[token];
    const isInString = closer === '"' || closer === "'";
    if (token === closer || (isInString && token === "\n")) closers.pop();
    else if (opened && (token === "\\" || !(isInString || closer === "*/"))) closers.push(opened);
  }
  return closers.reverse().join("");
}

/**
 * Returns the source of an image if it is an https URL, an image data URL or a file in the design's assets folder;
 * otherwise undefined.
 */
export function safeImageSource(raw: unknown): string | undefined {
  if (typeof raw !== "string") return undefined;
  const trimmed = raw.trim();
  const source = trimmed.startsWith(`${ASSETS_DIR}/`) ? assetSource(trimmed) : trimmed;
  if (source.length > MAX_IMAGE_SRC) return undefined;
  return REMOTE_OR_INLINE_IMAGE.test(source) || ASSET_SOURCE.test(source) ? source : undefined;
}

/** Returns the trimmed link if it is a web address, a mail address or a fragment; otherwise undefined. */
export function safeHref(raw: unknown): string | undefined {
  if (typeof raw !== "string") return undefined;
  const href = raw.trim();
  return SAFE_HREF.test(href) ? href.slice(0, MAX_HREF) : undefined;
}

function loadsOnlySafeImages(value: string): boolean {
  const rest = value.replace(URL_FUNCTION, (url, _quote, quoted, plain) =>
    safeImageSource(quoted ?? plain) ? " " : url,
  );
  return !/url\(/i.test(rest) && !ESCAPED_FUNCTION.test(rest) && !STRING_ADDRESS.test(rest);
}
