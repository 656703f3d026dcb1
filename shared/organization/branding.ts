import { z } from "zod";
import { decodeBase64 } from "../values/base64";
import { pictureSize } from "../values/picture-size";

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
  const base64 = /^data:image\/png;base64,([A-Za-z0-9+/]+={0,2})$/.exec(address)?.[1] ?? "";
  try {
    const { mime, width = 0, height = 0 } = pictureSize(decodeBase64(base64)) ?? {};
    return mime === "image/png" && [width, height].every((side) => side >= 1 && side <= MAX_SIDE_PX);
  } catch {
    return false; // The text has a length that base64 never has.
  }
}
