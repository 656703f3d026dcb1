import { isNativeIos } from "@/lib/bridge/bridge";
import { openLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";

export function canViewOnWeb(threadId: string): boolean {
  return threadId !== "" && !isNativeIos();
}

export function openThreadOnWeb(botId: string, threadId: string): void {
  openLink(`${APP_CONFIG.webUrl}/projects/${encodeURIComponent(botId)}/sessions/${encodeURIComponent(threadId)}`);
}
