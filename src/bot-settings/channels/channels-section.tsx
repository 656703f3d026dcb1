import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { Button, ErrorLine, IconButton, LoadedView, ModalShell, Plate, SettingsCard, StatusTag, TextLink } from "@/ui";
import { SonvikKeyConnect } from "@/voice";
import { botPath, useBotResource } from "../bot-api";
import { Hint, RowList } from "../section-parts";
import { type BotChannel, CHANNEL_CATALOG } from "./channel-catalog";
import { VoiceChannelSettings } from "./voice-channel-settings";

/** Polls mainly for the reload on focus: the user connects most channels on the web and then returns. */
const POLL_MS = 60_000;

interface ChannelList {
  readonly channels: readonly BotChannel[];
  readonly manageUrl?: string;
}

export function BotChannelsSection({ bot }: { readonly bot: Bot }) {
  const list = useBotResource<ChannelList>(bot.id, "channels", { pollMs: POLL_MS });
  const refresh = useAction();
  return (
    <SettingsCard
      title="Channels"
      subtitle={`Where ${bot.name} answers besides this app: Slack, Inkbox for iMessage, texts, calls and email, and Sonvik for live voice. Sonvik connects here; the others connect on the web.`}
      action={
        <IconButton
          icon={<RefreshCw />}
          label="Refresh channels"
          className="-mr-1.5"
          busy={refresh.isRunning}
          onClick={() => refresh.run(list.reload)}
        />
      }
    >
      <LoadedView of={list} loading="Checking…">
        {({ channels, manageUrl }) => (
          <>
            <RowList>
              {channels.map((channel) => (
                <li key={channel.id} className="grid grid-cols-1 gap-3">
                  <ChannelRow bot={bot} channel={channel} onDisconnected={list.reload} />
                  {channel.id === "sonvik" && channel.installed && <VoiceChannelSettings bot={bot} />}
                  {channel.id === "sonvik" && !channel.installed && !channel.unavailableReason && (
                    <SonvikKeyConnect botId={bot.id} webUrl={channel.connectUrl} onConnected={list.reload} />
                  )}
                </li>
              ))}
            </RowList>
            {manageUrl && (
              <Hint className="mt-3 border-t pt-3">
                Channel bindings and per-channel models live on{" "}
                <TextLink onClick={() => openExternalLink(manageUrl)}>the web dashboard</TextLink>.
              </Hint>
            )}
          </>
        )}
      </LoadedView>
    </SettingsCard>
  );
}

interface ChannelRowProps {
  readonly bot: Bot;
  readonly channel: BotChannel;
  readonly onDisconnected: () => Promise<void>;
}

function ChannelRow({ bot, channel, onDisconnected }: ChannelRowProps) {
  const { id, installed, connectUrl, manageUrl, unavailableReason } = channel;
  const { name, description, icon: Icon } = CHANNEL_CATALOG[id];
  const path = botPath(bot.id, `channels/${id}`);
  const disconnecting = useAction({ key: `disconnect ${path}`, title: `Disconnect ${name} from ${bot.name}` });
  const [isConfirming, setConfirming] = useState(false);

  function disconnect() {
    setConfirming(false);
    void disconnecting.run(() => fetchLocalApi(path, { method: "DELETE" }).finally(onDisconnected));
  }
  const detail = (installed && channel.detail) || undefined;
  return (
    <div className="flex gap-3">
      <Plate size="large" tone={installed ? "accent" : undefined}>
        <Icon />
      </Plate>
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="font-medium">{name}</span>
          {installed ? (
            <StatusTag tone="success">Connected</StatusTag>
          ) : (
            <StatusTag>{unavailableReason ? "Unavailable" : "Not connected"}</StatusTag>
          )}
        </div>
        <p title={detail} className="wrap-break-word mt-1 line-clamp-2 text-ink-secondary text-sm">
          {detail ?? unavailableReason ?? description}
        </p>
        <div className="mt-2 flex gap-2 empty:hidden">
          {installed && <Button onClick={() => openExternalLink(manageUrl)}>Manage</Button>}
          {installed && id !== "telegram" && (
            <Button
              variant="plain"
              busy={disconnecting.isRunning}
              title={id === "sonvik" ? "Live voice stops working for this bot" : undefined}
              onClick={() => setConfirming(true)}
            >
              {disconnecting.isRunning ? "Disconnecting…" : "Disconnect"}
            </Button>
          )}
          {!installed && id !== "sonvik" && (
            <Button
              disabled={!!unavailableReason || !connectUrl}
              onClick={() => connectUrl && openExternalLink(connectUrl)}
            >
              Connect
            </Button>
          )}
        </div>
        <ErrorLine text={disconnecting.error} />
      </div>
      {isConfirming && (
        <ModalShell
          open
          title={`Disconnect ${name} from ${bot.name}?`}
          body="People there will stop reaching this bot."
          confirmLabel="Disconnect"
          onCancel={() => setConfirming(false)}
          onConfirm={disconnect}
        />
      )}
    </div>
  );
}
