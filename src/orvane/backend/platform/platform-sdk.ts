import { currentIdentity, getToken } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { configureZendrel } from "@/orvane/sdk/configuration";

let isConfigured = false;

/** Configures the SDK with the platform's URL and the user's credentials. Later calls do nothing. */
export function configurePlatformSdk(): void {
  if (isConfigured) return;
  isConfigured = true;
  configureZendrel({
    backendUrl: APP_CONFIG.backendUrl,
    getToken,
    clientSource: "zoravar",
    getUserId: async () => currentIdentity()?.userId ?? null,
    sandboxId: null,
    billingEnabled: true,
    featureFlags: {},
    onToast: logToast,
    onNotify: () => {},
    onError: (error) => console.error("[orvane] api error", error),
  });
}

function logToast(level: string, text: string): void {
  const write = level === "error" ? console.error : level === "warning" ? console.warn : console.info;
  write(`[orvane] ${text}`);
}
