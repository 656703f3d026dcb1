import { useEffect, useEffectEvent, useState } from "react";
import { openOverlayOf } from "@/lib/overlays/open-overlay";
import { type PhoneTab, registerPhoneNavigator } from "@/lib/phone/phone-nav";
import { type AppState, useAppStore, useStore } from "@/store";
import { closeOpenOverlay } from "./close-overlay";

interface Position {
  readonly screen: PhoneTab;
  /**
   * The view that was active when `screen` was set. Undefined after `phoneNav` has set it, because the view may still
   * change then.
   */
  readonly view: AppState["activeView"] | undefined;
}

/**
 * The current screen of the phone layout, which `phoneNav` switches. Only the "chat" screen shows other views and a
 * bot's panels: opening one switches to that screen, and leaving the screen closes it. When a wide window becomes
 * narrow, its conversation stays open.
 */
export function usePhoneScreen(isPhone: boolean): PhoneTab {
  const store = useStore();
  const activeView = useAppStore((state) => state.activeView);
  const hasPanel = useAppStore(isPanelOpen);
  const [position, setPosition] = useState<Position>({ screen: "home", view: activeView });
  const [wasPhone, setWasPhone] = useState(isPhone);
  if (isPhone !== wasPhone) {
    setWasPhone(isPhone);
    // The wide layout shows a conversation at all times. Keep it open when the window becomes narrow.
    setPosition({ screen: "chat", view: activeView });
  } else if (isPhone && position.view !== activeView) {
    const screenOfView = activeView === "chat" ? "home" : "chat";
    setPosition({ screen: position.view ? screenOfView : position.screen, view: activeView });
  } else if (isPhone && hasPanel && position.screen !== "chat") {
    setPosition({ screen: "chat", view: activeView });
  }

  const showScreen = useEffectEvent((screen: PhoneTab) => {
    const state = store.state();
    if (screen !== "chat" && isPanelOpen(state)) return void closeOpenOverlay(store);
    if (screen !== "chat" && state.activeView !== "chat") store.dispatch({ type: "showChat" });
    setPosition({ screen, view: undefined });
  });
  useEffect(() => (isPhone ? registerPhoneNavigator((screen) => showScreen(screen)) : undefined), [isPhone]);
  return position.screen;
}

function isPanelOpen(state: AppState): boolean {
  return ["botSettings", "computer", "inspector"].includes(openOverlayOf(state) ?? "");
}
