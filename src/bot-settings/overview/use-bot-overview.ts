import { useMemo } from "react";
import type { Loading } from "@/lib/loading/use-loading";
import type { Bot } from "@/lib/records/bot";
import type { BotOverview, SystemPromptPreview } from "@/lib/records/bot-profile";
import { useAppStore } from "@/store";
import { useBotResource } from "../bot-api";

export interface OverviewResources {
  readonly overview: Loading<BotOverview>;
  readonly prompt: Loading<SystemPromptPreview>;
}

const SUMMARISED_FIELDS = [
  "name",
  "title",
  "description",
  "soul",
  "computer",
  "cloudBackend",
  "autoApprove",
  "section",
  "composio",
  "browser",
  "chiefOfStaff",
  "modelSelection",
] as const satisfies readonly (keyof Bot)[];

/** The number of threads that the overview lists, newest first. */
const LISTED_THREADS = 5;

/** Loads the overview and the prompt preview, and reloads them when anything that they summarise changes. */
export function useBotOverview(bot: Bot, isEnabled: boolean): OverviewResources {
  const routines = useAppStore((state) => state.routines);
  const webhooks = useAppStore((state) => state.webhooks);
  // Leave out the threads' timestamps. They change with each message, and each change would reload the overview.
  const threads = bot.tasks.slice(0, LISTED_THREADS).map(({ threadId, title }) => [threadId, title]);
  const fields = isEnabled ? JSON.stringify([...SUMMARISED_FIELDS.map((field) => bot[field]), threads]) : "";
  const reloadKey = useMemo(() => [fields, routines, webhooks], [fields, routines, webhooks]);
  return {
    overview: useBotResource(bot.id, "overview", { isEnabled, reloadKey }),
    prompt: useBotResource(bot.id, "system-prompt", { isEnabled, reloadKey }),
  };
}
