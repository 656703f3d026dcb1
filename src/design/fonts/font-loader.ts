/*
 * Loads web fonts, which then stay available until the page closes. A font that cannot be loaded is replaced by its
 * fallback, and requested again when it is next used or the computer is back online.
 */
import { isGoogleFont, mayLoad } from "@shared/design/fonts/catalog";
import {
  type FontService,
  familySpec,
  fontSpecs,
  googleFontLinks,
  googleFontsUrl,
} from "@shared/design/fonts/stylesheets";
import type { FontUse } from "@shared/design/fonts/usage";
import type { DesignNode } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";

interface FontState {
  readonly isInstalled: boolean;
  /**
   * The time at which each failed query may be sent again, by query. Queries that have not failed are never repeated.
   */
  readonly retryAt: Map<string, number>;
}

/**
 * The minimum time between two requests for a family, in milliseconds. A family that the service does not have fails
 * every time.
 */
const RETRY_MS = 30_000;

const SAMPLE_TEXT = "mmmmmmmmmlli1WQ@#&";

/** The state of each font, by lower-cased family name. */
const fontStates = new Map<string, FontState>();
/** For each family, the longest query whose stylesheet has loaded. The keys are lower-cased family names. */
const provenSpecs = new Map<string, string>();
let measuringContext: CanvasRenderingContext2D | null | undefined;

export function ensureFontLoaded(use: FontUse): void {
  if (!APP_CONFIG.fontStylesheetUrl || !mayLoad(use.name)) return;
  const key = use.name.toLowerCase();
  const font = fontStates.get(key) ?? { isInstalled: isFontInstalled(use.name), retryAt: new Map() };
  fontStates.set(key, font);
  const wanted = familySpec(use);
  if (font.isInstalled || !mayRequest(font, wanted)) return;
  loadFontSpecs(key, font, fontSpecs(use));
}

/** Allows failed queries to be sent again without waiting for `RETRY_MS`. */
export function forgetFontFailures(): void {
  for (const { retryAt } of fontStates.values()) {
    for (const [spec, time] of retryAt) if (Number.isFinite(time)) retryAt.delete(spec);
  }
}

function mayRequest({ retryAt }: FontState, spec: string): boolean {
  return (retryAt.get(spec) ?? 0) <= performance.now();
}

/**
 * Returns the link elements for exported HTML. They include only families of the catalogue and those that this page has
 * loaded.
 */
export function knownFontLinks(nodes: readonly DesignNode[], tokensCss: string, service: FontService): string {
  return googleFontLinks(service, nodes, tokensCss, { known: true, specs: provenSpecs });
}

/** Sends the first query that may be sent. If the service rejects it, sends the next one. */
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

/** Whether texts in this font show its fallback, because the font is neither installed nor in the catalogue. */
export function isFontMissing(name: string): boolean {
  return mayLoad(name) && !isGoogleFont(name) && !isFontInstalled(name);
}

/** Whether a font is installed: text in it then has a different width than in the fallback font. */
function isFontInstalled(name: string): boolean {
  measuringContext ??= document.createElement("canvas").getContext("2d");
  const context = measuringContext;
  if (!context) return false;
  const measureWidth = (families: string) => {
    context.font = `72px ${families}`;
    return context.measureText(SAMPLE_TEXT).width;
  };
  return ["monospace", "serif", "sans-serif"].some(
    (generic) => measureWidth(generic) !== measureWidth(`"${name}", ${generic}`),
  );
}
