import { useEffect, useState } from "react";
import { isLightSkin, readStoredSkin, skinCounterpart } from "@/lib/skins/skins";
import { type DesignAppearance, onDesignDefaults, readDesignDefaults } from "./design-defaults";

/** The skin that design mode wears in place of the app's; null if it wears the app's. */
export function designSkinFor(
  appearance: DesignAppearance,
  appSkin: string,
  codeScheme: "light" | "dark" | null,
): string | null {
  const wanted = { orvane: null, code: codeScheme, light: "light", dark: "dark" }[appearance];
  if (wanted === null || isLightSkin(appSkin) === (wanted === "light")) return null;
  return skinCounterpart(appSkin);
}

export function useDesignAppearance() {
  const [appearance, setAppearance] = useState(() => readDesignDefaults().appearance);
  const [appSkin, setAppSkin] = useState(readAppSkin);

  useEffect(() => onDesignDefaults((defaults) => setAppearance(defaults.appearance)), []);
  useEffect(() => {
    const observer = new MutationObserver(() => setAppSkin(readAppSkin()));
    observer.observe(document.documentElement, { attributeFilter: ["data-skin"] });
    return () => observer.disconnect();
  }, []);

  const skin = designSkinFor(appearance, appSkin, null);
  return { appearance, skin, light: isLightSkin(skin ?? appSkin) };
}

function readAppSkin(): string {
  return document.documentElement.dataset.skin || readStoredSkin();
}
