import { Suspense, useDeferredValue } from "react";
import { lazy } from "@/lib/language/use-language";
import { useAppStore } from "@/store";
import { useSettingsRequests } from "./use-settings-requests";

const AppSettingsDialog = lazy(async () => ({ default: (await import("./app-settings-dialog")).AppSettingsDialog }));

/** Loads and shows the settings dialog while it is open, and opens it when the desktop shell asks. */
export function AppSettingsHost() {
  const isOpen = useAppStore(({ appSettingsOpen }) => appSettingsOpen);
  // A deferred render waits for the dialog's code. An urgent one would show the fallback for at least 300 ms.
  const isReady = useDeferredValue(isOpen);
  useSettingsRequests();
  return <Suspense>{isOpen && isReady && <AppSettingsDialog />}</Suspense>;
}
