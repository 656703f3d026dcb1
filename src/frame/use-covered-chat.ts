import { useEffect } from "react";
import { useAppMode } from "@/lib/app-mode/app-mode";
import type { PhoneTab } from "@/lib/phone/phone-nav";
import { useDispatch } from "@/store";

/**
 * Tells the store whether another screen covers the open chat, so that its new messages stay unread. This is one effect
 * for all screens, because the chat must not count as visible when one of them replaces another. `phoneScreen` is the
 * screen of the phone layout, or undefined in the wide layout.
 */
export function useCoveredChat(phoneScreen: PhoneTab | undefined): void {
  const dispatch = useDispatch();
  const mode = useAppMode();
  const isCovered = mode === "code" || (phoneScreen ? phoneScreen !== "chat" : mode === "design");
  useEffect(() => {
    if (!isCovered) return undefined;
    dispatch({ type: "coverChat", on: true });
    return () => dispatch({ type: "coverChat", on: false });
  }, [dispatch, isCovered]);
}
