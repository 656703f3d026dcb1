import { useAppMode } from "@/lib/app-mode/app-mode";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { welcomeCompleted } from "@/lib/onboarding/onboarding-record";
import { useAppStore } from "@/store";

/**
 * Whether the tour and the tips may show: only after the welcome flow, not in code or design mode, and never in a
 * remote client.
 */
export function useIsGuidable(): boolean {
  const isWelcomed = useAppStore(({ config, welcomeOpen }) => !welcomeOpen && welcomeCompleted(config?.onboarding));
  return useAppMode() === "orvane" && isWelcomed && !isRemoteClient();
}
