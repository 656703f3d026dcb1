/*
 * Fetches web fonts for the life of the page. A font that cannot be fetched shows as its fallback, and is requested
 * again when it is used later or the computer is back online.
 */
import { mayLoad } from "@shared/design/fonts/catalog";
import { type FontService, familySpec, googleFontLinks, googleFontsUrl } from "@shared/design/fonts/stylesheets";
import type { FontUse } from "@shared/design/fonts/usage";
import type { DesignNode } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";

interface FontState {
  readonly isInstalled: boolean;
  /** By family query: when it may be requested again. That is never, unless it has failed. */
  readonly retryAt: Map<string, number>;
}

/** A family that the service does not have fails each time. */
const RETRY_MS = 30_000;

const SAMPLE_TEXT = "mmmmmmmmmlli1WQ@#&";

/** By lower-cased family name, like `provenSpecs`. */
const fontStates = new Map<string, FontState>();
/** The longest query of each family whose stylesheet has loaded. */
const provenSpecs = new Map<string, string>();
let measuringContext: CanvasRenderingContext2D | null | undefined;

export function ensureFontLoaded(use: FontUse): void {
  if (!APP_CONFIG.fontStylesheetUrl || !mayLoad(use.name)) return;
  const key = use.name.toLowerCase();
  const font = fontStates.get(key) ?? { isInstalled: isFontInstalled(use.name), retryAt: new Map() };
  fontStates.set(key, font);
  const wanted = familySpec(use);
  if (font.isInstalled || !mayRequest(font, wanted)) return;
  loadFontSpecs(key, font, [wanted, familySpec({ name: use.name, weights: [400, 700] }), familySpec(use, true)]);
}

/** Lets every failed query be sent again at once. */
export function forgetFontFailures(): void {
  for (const { retryAt } of fontStates.values()) {
    for (const [spec, time] of retryAt) if (Number.isFinite(time)) retryAt.delete(spec);
  }
}

function mayRequest({ retryAt }: FontState, spec: string): boolean {
  return (retryAt.get(spec) ?? 0) <= performance.now();
}

/** The link elements for exported HTML: only the catalogue's families and those that this page has loaded. */
export function knownFontLinks(nodes: readonly DesignNode[], tokensCss: string, service: FontService): string {
  return googleFontLinks(service, nodes, tokensCss, { known: true, specs: provenSpecs });
}

/** Sends the first query that may be sent, and the next one whenever the service refuses. */
function loadFontSpecs(key: string, font: FontState, specs: readonly string[]): void {
  const spec = specs.find((candidate) => mayRequest(font, candidate));
  if (!spec) return;
  font.retryAt.set(spec, Number.POSITIVE_INFINITY);
  const link = document.createElement("link");
  link.rel = "stylesheet";
  link.href = googleFontsUrl(APP_CONFIG, spec);
  link.dataset.designFont = key;
  link.addEventListener("load", () => {
    if (spec.length > (provenSpecs.get(key)?.length ?? 0)) provenSpecs.set(key, spec);
  });
  link.addEventListener("error", () => {
    link.remove();
    font.retryAt.set(spec, performance.now() + RETRY_MS);
    loadFontSpecs(key, font, specs);
  });
  document.head.append(link);
}

/** A family is there if text in it is not as wide as text in its fallback. */
function isFontInstalled(name: string): boolean {
  measuringContext ??= document.createElement("canvas").getContext("2d");
  const context = measuringContext;
  if (!context) return false;
  const widthIn = (families: string) => {
    context.font = `72px ${families}`;
    return context.measureText(SAMPLE_TEXT).width;
  };
  return ["monospace", "serif", "sans-serif"].some((generic) => widthIn(generic) !== widthIn(`"${name}", ${generic}`));
}
