import { fontFamilies, isGoogleFont } from "@shared/design/fonts/catalog";
import { ignored } from "@shared/errors/ignored";
import { useEffect, useReducer } from "react";
import { offeredFontFeatures } from "../model/text/font-features";

const FONT_FEATURE_CACHE = new Map<string, ReadonlySet<string>>();
const PROBE_STYLE = "position: fixed; left: -9999px; visibility: hidden; white-space: pre; font-size: 32px";

/** Returns the ids of the OpenType features that a font supports; undefined until they have been measured. */
export function useFontFeatures(family: string): ReadonlySet<string> | undefined {
  const [, onMeasured] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (!family || family.includes("var(") || FONT_FEATURE_CACHE.has(family)) return;
    // `document.fonts.load` rejects if `family` is not valid CSS.
    measureFeatures(family).then(onMeasured, ignored("the panel then offers all features"));
  }, [family]);
  return FONT_FEATURE_CACHE.get(family);
}

async function measureFeatures(family: string): Promise<void> {
  const faces = await document.fonts.load(`32px ${family}`);
  const isWebFontMissing = faces.length === 0 && isGoogleFont(fontFamilies(family)[0] ?? "");
  if (isWebFontMissing) return;
  const probe = document.body.appendChild(document.createElement("span"));
  const offered = offeredFontFeatures((text, feature) => {
    probe.textContent = text;
    probe.style.cssText = PROBE_STYLE;
    probe.style.fontFamily = family;
    if (feature) probe.style.setProperty(feature.property, feature.value);
    return probe.getBoundingClientRect().width;
  });
  probe.remove();
  FONT_FEATURE_CACHE.set(family, offered);
}
