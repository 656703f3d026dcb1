import { z } from "zod";

/** The logo and icons of the organisation that manages this desktop. */
export interface OrganizationBranding {
  /** The logo as a PNG data URL, like the icons. */
  readonly logo: string | null;
  readonly icons: readonly { readonly id: string; readonly name: string; readonly image: string }[];
}

const NO_BRANDING: OrganizationBranding = { logo: null, icons: [] };

const BRANDING_LIMIT = 128 * 1024;
const IMAGE_LIMIT = 96 * 1024;
const MAX_SIDE_PX = 256;
const PNG_SIGNATURE = "\x89PNG\r\n\x1a\n";
const PNG_HEADER_BYTES = 33;

const image = z.string().max(IMAGE_LIMIT).refine(isSmallPng);

const branding = z.object({
  logo: image.nullable(),
  icons: z
    .array(
      z.object({
        id: z.string().regex(/^[0-9a-f-]{36}$/),
        name: z.string().max(60).regex(/\S/),
        image,
      }),
    )
    .max(24)
    .refine((icons) => new Set(icons.map(({ id }) => id)).size === icons.length),
});

/**
 * Validates an organisation's branding. One invalid image rejects the whole set, so that images of different brands
 * never mix.
 */
export function parseOrganizationBranding(value: unknown): OrganizationBranding {
  const parsed = branding.safeParse(value);
  return parsed.success && JSON.stringify(value).length <= BRANDING_LIMIT ? parsed.data : NO_BRANDING;
}

function isSmallPng(address: string): boolean {
  const base64 = /^data:image\/png;base64,([A-Za-z0-9+/]+={0,2})$/.exec(address)?.[1];
  const bytes = base64 ? decodeOrEmpty(base64) : "";
  if (bytes.length < PNG_HEADER_BYTES || !bytes.startsWith(PNG_SIGNATURE) || bytes.slice(12, 16) !== "IHDR")
    return false;
  return [16, 20].map((at) => readUint32(bytes, at)).every((side) => side >= 1 && side <= MAX_SIDE_PX);
}

function decodeOrEmpty(base64: string): string {
  try {
    return atob(base64);
  } catch {
    return "";
  }
}

/** Reads a big-endian 32-bit integer. */
function readUint32(bytes: string, at: number): number {
  return [0, 1, 2, 3].reduce((sum, offset) => sum * 256 + bytes.charCodeAt(at + offset), 0);
}
