import { lastSegment } from "@shared/values/last-segment";

const WEB_SCHEME = /^https?:\/\//i;

/** Replaces the platform's name with the product's. For display only: never request, open or copy the result. */
export function portalWording(text: string): string {
  return text
    .replaceAll("Zendrel", "Orvane")
    .replace(/\.zendrel(?=[/\\]|$)/g, ".orvane")
    .replace(/\bzendrel(?=[\s_./\\-]|$)/g, "orvane");
}

export function uncapitalized(text: string): string {
  return text.charAt(0).toLowerCase() + text.slice(1);
}

export function isWebAddress(text: string): boolean {
  return WEB_SCHEME.test(text);
}

export function withoutScheme(url: string): string {
  return url.replace(WEB_SCHEME, "");
}

export function shownFileName(path: string): string {
  return portalWording(lastSegment(path));
}
