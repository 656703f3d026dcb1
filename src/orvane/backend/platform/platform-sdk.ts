import { currentIdentity, getToken } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { createZendrel, type ZendrelClient } from "@/orvane/sdk/client";
import { configureZendrel } from "@/orvane/sdk/configuration";

let isConfigured = false;
let client: ZendrelClient | undefined;

/** Tells the platform's client, once, where the platform is and who asks. */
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

/** The page's one client of the platform and of the agents' runtimes. */
export function sdkClient(): ZendrelClient {
  configurePlatformSdk();
  client ??= createZendrel({ backendUrl: APP_CONFIG.backendUrl, getToken });
  return client;
}

function logToast(level: string, text: string): void {
  const write = level === "error" ? console.error : level === "warning" ? console.warn : console.info;
  write(`[orvane] ${text}`);
}
