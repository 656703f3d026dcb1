import { ignored } from "@shared/errors/ignored";
import { useEffect } from "react";
import { phoneNav } from "@/lib/phone/phone-nav";
import { onPushTap, pushState, registerPush } from "@/lib/phone/push";
import { useAppStore, useStore } from "@/store";
import { openThreadFromOutside } from "./open-thread-from-outside";

/** In the phone apps, registers for push notifications, and opens the thread of a notification that the user taps. */
export function usePushNotifications(): void {
  const store = useStore();
  const isLoaded = useAppStore(({ connected, hydrated }) => connected && hydrated);
  useEffect(() => {
    if (!isLoaded) return;
    onPushTap((target) => {
      if ("threadId" in target) return void openThreadFromOutside(store, target);
      store.dispatch({ type: "toggleAppSettings", open: false }); // the dialog would cover the room
      store.dispatch({ type: "openCloudRoom", target: target.room });
      phoneNav.openChat();
    });
    // This effect also runs after each reconnection. Do not ask again for a permission that the user has not given.
    const { status } = pushState.get();
    if (status !== "denied" && status !== "prompt") {
      registerPush().catch(ignored("the next connection tries again"));
    }
  }, [isLoaded, store]);
}
