import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { isLightSkin, readStoredSkin, skinCounterpart } from "@/lib/skins/skins";
import { type DesignAppearance, readDesignDefaults, subscribeToDesignDefaults } from "./design-defaults";

const CODE_SCHEME_POLL_MS = 5_000;

/** Returns the skin of design mode; null if it uses the app's skin. */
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

  useEffect(() => subscribeToDesignDefaults((defaults) => setAppearance(defaults.appearance)), []);
  useEffect(() => {
    const observer = new MutationObserver(() => setAppSkin(readAppSkin()));
    observer.observe(document.documentElement, { attributeFilter: ["data-skin"] });
    return () => observer.disconnect();
  }, []);

  const codeScheme = useCodeScheme(appearance === "code");
  const skin = designSkinFor(appearance, appSkin, codeScheme);
  return { appearance, skin, light: isLightSkin(skin ?? appSkin) };
}

/** Returns the colour scheme of code mode; null until it is known. */
function useCodeScheme(isFollowed: boolean): "light" | "dark" | null {
  const [scheme, setScheme] = useState<"light" | "dark" | null>(null);
  useEffect(() => {
    const readScheme = desktopBridge()?.design?.codeScheme;
    if (!isFollowed || !readScheme) return undefined;
    const update = () => void readScheme().then(setScheme, ignored("the last known scheme stays"));
    return pollWhileVisible(update, CODE_SCHEME_POLL_MS, { immediately: true });
  }, [isFollowed]);
  return scheme;
}

function readAppSkin(): string {
  return document.documentElement.dataset.skin || readStoredSkin();
}
