import { decodeUrlPart } from "@/lib/links/decode-url-part";

/** What a picture is called: as the text describes it, else as its file. */
export function imageNameOf(src: string, alt: string): string {
  const [path = ""] = /^[^?#]*/.exec(src) ?? [];
  const parts = (decodeUrlPart(path) ?? path).replace(/^[a-z][a-z\d+.-]+:\/\/[^/]*/i, "").split(/[\\/]/);
  return alt.trim() || parts.findLast((part) => part !== "")?.trim() || "Image";
}

/** Whether showing the picture would ask another host for it. Browsers read addresses as loosely as this. */
export function isExternalImageUrl(src: string): boolean {
  const address = src
    .replace(/[\t\r\n]/g, "")
    .replaceAll("\\", "/")
    .trim();
  return /^(?:https?:|\/\/)/i.test(address);
}

/** The web address, as a browser would open it; nothing for any other address. */
export function webUrlOf(address: string): string | undefined {
  const absolute = address.startsWith("//") ? `https:${address}` : address;
  const url = URL.canParse(absolute) ? new URL(absolute) : undefined;
  return url && /^https?:$/.test(url.protocol) ? url.href : undefined;
}
