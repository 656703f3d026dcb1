import { useEffect } from "react";
import { startAnalytics } from "@/lib/analytics/analytics";
import { useLanguage } from "@/lib/language/use-language";
import { WelcomeGate } from "@/onboarding";
import { WorkspaceRestoreGate } from "@/settings";
import { AppStoreProvider } from "@/store";
import { ThreadDirectoryProvider } from "@/threads";
import { TourGate } from "@/tour";
import { CapabilitiesProvider } from "./capabilities-provider";
import { MainScreen } from "./main-screen";

/** The root of the signed-in app: providers and the main screen. */
export function AppRoot() {
  // Renders everything again in another language. Nothing is mounted anew, so nothing that the user was doing is lost.
  useLanguage();
  useEffect(startAnalytics, []);
  return (
    <WorkspaceRestoreGate>
      <CapabilitiesProvider>
        <AppStoreProvider>
          <ThreadDirectoryProvider>
            <MainScreen />
            <WelcomeGate />
            <TourGate />
          </ThreadDirectoryProvider>
        </AppStoreProvider>
      </CapabilitiesProvider>
    </WorkspaceRestoreGate>
  );
}
