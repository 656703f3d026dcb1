import { decodeUrlPart } from "@shared/links/decode-url-part";

/** An image's display name: its alt text, or else its file name. */
export function imageNameOf(src: string, alt: string): string {
  const [path = ""] = /^[^?#]*/.exec(src) ?? [];
  const parts = (decodeUrlPart(path) ?? path).replace(/^[a-z][a-z\d+.-]+:\/\/[^/]*/i, "").split(/[\\/]/);
  return alt.trim() || parts.findLast((part) => part !== "")?.trim() || "Image";
}

/** Whether loading the image would contact another host. The URL is normalised as leniently as browsers do it. */
export function isExternalImageUrl(src: string): boolean {
  const address = src
    .replace(/[\t\r\n]/g, "")
    .replaceAll("\\", "/")
    .trim();
  return /^(?:https?:|\/\/)/i.test(address);
}

/** The normalised http(s) URL, or undefined for any other kind of URL. */
export function webUrlOf(address: string): string | undefined {
  const absolute = address.startsWith("//") ? `https:${address}` : address;
  const url = URL.canParse(absolute) ? new URL(absolute) : undefined;
  return url && /^https?:$/.test(url.protocol) ? url.href : undefined;
}
