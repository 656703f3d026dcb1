import { useEffect, useEffectEvent } from "react";
import { isMacPlatform } from "@/lib/keyboard/mac-platform";
import { isPageCovered } from "@/lib/overlays/layers";
import { useAppStore } from "@/store";
import { currentNavHistory, type NavDirection, pushNavEntry, setNavHistory } from "./nav-history";
import { useNavSteps } from "./use-nav-steps";

/** Remembers which conversations are opened, and goes through them with Alt+Left and Alt+Right. */
export function useThreadHistoryKeys(enabled: boolean): void {
  const openId = useAppStore(({ activeView, selectedId }) => (activeView === "chat" ? selectedId : ""));
  const { step } = useNavSteps();
  useEffect(() => {
    if (enabled) setNavHistory(pushNavEntry(currentNavHistory(), openId));
  }, [enabled, openId]);

  const answerKey = useEffectEvent((event: KeyboardEvent) => {
    const direction = navKeyDirection(event);
    if (!direction || event.defaultPrevented || (isMacPlatform() && isEditable(event.target))) return;
    event.preventDefault(); // the browser would leave the app
    if (!isPageCovered()) step(direction);
  });
  useEffect(() => {
    if (!enabled) return undefined;
    const listen = (event: KeyboardEvent) => answerKey(event);
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, [enabled]);
}

export function navKeyDirection(
  event: Pick<KeyboardEvent, "key" | "altKey" | "ctrlKey" | "metaKey" | "shiftKey">,
): NavDirection | undefined {
  if (!event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return undefined;
  if (event.key === "ArrowLeft") return -1;
  return event.key === "ArrowRight" ? 1 : undefined;
}

/** There, the keys of a Mac move through words. */
function isEditable(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea"));
}
