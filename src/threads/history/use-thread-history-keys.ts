import { useEffect, useEffectEvent } from "react";
import { isMacPlatform } from "@/lib/keyboard/mac-platform";
import { onPageKey } from "@/lib/overlays/page-keys";
import { useAppStore } from "@/store";
import { currentNavHistory, type NavDirection, pushNavEntry, setNavHistory } from "./nav-history";
import { useNavSteps } from "./use-nav-steps";

/** Records opened conversations, and navigates through them with Alt+Left and Alt+Right. */
export function useThreadHistoryKeys(enabled: boolean): void {
  const openId = useAppStore(({ activeView, selectedId }) => (activeView === "chat" ? selectedId : ""));
  useEffect(() => {
    if (enabled) setNavHistory(pushNavEntry(currentNavHistory(), openId));
  }, [enabled, openId]);

  const { step } = useNavSteps();
  const takeStep = useEffectEvent(step);
  useEffect(() => {
    if (!enabled) return undefined;
    return onPageKey((event) => {
      const direction = navKeyDirection(event);
      // On a Mac these keys move by word in a text field. Otherwise always handle them, or the browser would navigate
      // away from the app.
      if (!direction || (isMacPlatform() && isEditable(event.target))) return undefined;
      return () => takeStep(direction);
    });
  }, [enabled]);
}

function navKeyDirection(
  event: Pick<KeyboardEvent, "key" | "altKey" | "ctrlKey" | "metaKey" | "shiftKey">,
): NavDirection | undefined {
  if (!event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return undefined;
  if (event.key === "ArrowLeft") return -1;
  return event.key === "ArrowRight" ? 1 : undefined;
}

function isEditable(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea"));
}
