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
  // Renders everything again when the language changes. Nothing remounts, so no input is lost.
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
