import { z } from "zod";
import { relativeLuminance } from "@/lib/skins/luminance";

const brandSchema = z.looseObject({
  name: z.string(),
  logo: z.string().optional(),
  favicon: z.string().optional(),
  accent: z.string().optional(),
  tagline: z.string().optional(),
  supportUrl: z.string().optional(),
});

const brandStateSchema = z.object({
  brand: brandSchema,
  source: z.string().catch("default"),
  file: z.string().catch(""),
});

export type Brand = z.infer<typeof brandSchema>;
export type BrandState = z.infer<typeof brandStateSchema>;

const ACCENT_PROPERTIES = [
  "--color-accent",
  "--color-accent-border",
  "--color-focus",
  "--color-accent-text",
  "--color-accent-ink",
] as const;

let state: BrandState = { brand: { name: "Orvane" }, source: "default", file: "" };
let ownIcon: { readonly address: string; readonly type: string } | undefined;

export function currentBrand(): Brand {
  return state.brand;
}

/** Fetches and applies the brand. On any error the current brand stays. */
export async function loadBrand(fetchFn: typeof fetch = fetch, timeoutMs = 1500): Promise<BrandState> {
  try {
    const response = await fetchFn("/api/brand", { signal: AbortSignal.timeout(timeoutMs) });
    if (response.ok) applyBrand(brandStateSchema.parse(await response.json()));
  } catch {
    // startup continues with the current brand
  }
  return state;
}

function applyBrand(next: BrandState): void {
  state = next;
  document.title = next.brand.name;
  setFavicon(next.brand.favicon);
  const { style } = document.documentElement;
  for (const property of ACCENT_PROPERTIES) style.removeProperty(property);
  for (const [property, colour] of Object.entries(accentColours(next.brand.accent)))
    style.setProperty(property, colour);
}

/**
 * The CSS accent properties for a colour like "#2563eb", with the text colour that contrasts best. Empty if invalid.
 */
function accentColours(accent: string | undefined): Partial<Record<(typeof ACCENT_PROPERTIES)[number], string>> {
  if (!accent || !/^#[0-9a-f]{6}$/i.test(accent)) return {};
  const luminance = relativeLuminance(accent);
  const againstWhite = 1.05 / (luminance + 0.05);
  const againstBlack = (luminance + 0.05) / 0.05;
  return {
    "--color-accent": accent,
    "--color-accent-border": accent,
    "--color-focus": accent,
    "--color-accent-text": accent,
    "--color-accent-ink": againstWhite >= againstBlack ? "#ffffff" : "#111111",
  };
}

function setFavicon(favicon: string | undefined): void {
  const link = document.querySelector<HTMLLinkElement>('link[rel="icon"]');
  if (!link) return;
  ownIcon ??= { address: link.getAttribute("href") ?? "", type: link.type };
  link.href = favicon ?? ownIcon.address;
  link.type = favicon ? (/^data:(image\/[^;,]+)/i.exec(favicon)?.[1]?.toLowerCase() ?? "") : ownIcon.type;

  const touchIcon = document.querySelector<HTMLLinkElement>('link[rel="apple-touch-icon"][data-brand]');
  if (!favicon) {
    touchIcon?.remove();
    return;
  }
  const brandIcon = touchIcon ?? document.head.appendChild(document.createElement("link"));
  brandIcon.rel = "apple-touch-icon";
  brandIcon.dataset.brand = "";
  brandIcon.href = favicon;
}
