import { useEffect } from "react";
import { useAppMode } from "@/lib/app-mode/app-mode";
import type { PhoneTab } from "@/lib/phone/phone-nav";
import { useDispatch } from "@/store";

/**
 * Updates the store when another screen covers the open chat, so that new messages stay unread. Use it once for all
 * screens: with one effect per screen, the chat would briefly count as visible when the user switches between them.
 * `phoneScreen` is undefined in the wide layout.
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
