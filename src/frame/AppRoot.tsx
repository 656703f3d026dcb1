import { useEffect } from "react";
import { startAnalytics } from "@/lib/analytics/analytics";
import { AppStoreProvider } from "@/store";
import { ThreadDirectoryProvider } from "@/threads";
import { CapabilitiesProvider } from "./CapabilitiesProvider";
import { MainScreen } from "./MainScreen";

/** The signed-in app. */
export function AppRoot() {
  useEffect(startAnalytics, []);
  return (
    <CapabilitiesProvider>
      <AppStoreProvider>
        <ThreadDirectoryProvider>
          <MainScreen />
        </ThreadDirectoryProvider>
      </AppStoreProvider>
    </CapabilitiesProvider>
  );
}
