import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { cloudApi } from "../../platform/cloud-api";
import { optionalFlag, optionalText } from "../../platform/lenient-fields";
import { undefinedIfNotFound } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "./bot-record";

/** The messaging channels through which people can reach a bot. */
export const OFFERED_CHANNELS = ["slack", "inkbox", "sonvik"] as const;

type ChannelId = (typeof OFFERED_CHANNELS)[number];

export interface Channel {
  readonly id: ChannelId;
  readonly installed: boolean;
  readonly detail: string | null;
  readonly installedAt: string | null;
  readonly connectUrl: string;
  readonly manageUrl: string;
  readonly unavailableReason: string | null;
}

const installationSchema = z.object({
  installedAt: optionalText,
  installed_at: optionalText,
  workspaceName: optionalText,
  workspace_name: optionalText,
  handle: optionalText,
  phoneNumber: optionalText,
  email: optionalText,
  accountLabel: optionalText,
  settings: z.unknown().optional(),
});

type Installation = z.infer<typeof installationSchema>;

const slackModeSchema = z.object({ install_url: optionalText, oauth_available: optionalFlag }).catch({});

const DETAILS: Readonly<Record<ChannelId, (installation: Installation) => string>> = {
  slack: ({ workspaceName, workspace_name }) => workspaceName ?? workspace_name ?? "Workspace connected",
  inkbox: ({ handle, phoneNumber, email }) =>
    [handle && `@${handle}`, phoneNumber, email].filter(Boolean).join(" · ") || "Connected",
  sonvik: ({ accountLabel }) => `Connected as ${accountLabel || "your Sonvik account"}`,
};

const NO_SLACK_SIGN_IN = "Slack sign-in isn't configured for this account yet — set it up from the web dashboard.";

export function channelPath(bot: BotRecord, channel: ChannelId): string {
  return `/projects/${botIdOf(bot)}/channels/${channel}`;
}

/**
 * Lists the offered channels. One whose installation can't be read is listed with the reason, because the platform may
 * refuse a channel that it does not offer to this bot. Throws if none can be read.
 */
export async function listChannels(bot: BotRecord): Promise<{ channels: Channel[]; manageUrl: string }> {
  const manageUrl = `${APP_CONFIG.webUrl}/projects/${botIdOf(bot)}/settings/channels`;
  const [slackMode, installations] = await Promise.all([
    cloudApi.get(`${channelPath(bot, "slack")}/mode`).catch(ignored("the page then links to the web settings")),
    Promise.allSettled(OFFERED_CHANNELS.map((id) => readInstallation(bot, id))),
  ]);
  const failures = installations.flatMap((result) => (result.status === "rejected" ? [result.reason] : []));
  if (failures.length === OFFERED_CHANNELS.length) throw failures[0];
  const channels = OFFERED_CHANNELS.map((id, index): Channel => {
    const result = installations[index];
    const installation = result?.status === "fulfilled" ? result.value : undefined;
    const mode = slackModeSchema.parse(id === "slack" ? slackMode : undefined);
    const failure = result?.status === "rejected" && reasonOf(result.reason);
    const isSignInMissing = mode.oauth_available === false && !installation;
    return {
      id,
      installed: installation !== undefined,
      detail: installation ? DETAILS[id](installation) : null,
      installedAt: installation?.installedAt ?? installation?.installed_at ?? null,
      connectUrl: mode.install_url ?? manageUrl,
      manageUrl,
      unavailableReason: failure || (isSignInMissing ? NO_SLACK_SIGN_IN : null),
    };
  });
  return { channels, manageUrl };
}

/**
 * Reads the installation of a channel. Undefined if the channel is not installed, in which case the platform may
 * respond with a 404.
 */
export async function readInstallation(bot: BotRecord, channel: ChannelId): Promise<Installation | undefined> {
  const response = await undefinedIfNotFound(cloudApi.get(`${channelPath(bot, channel)}/installation`));
  return installationSchema.safeParse(response).data;
}
