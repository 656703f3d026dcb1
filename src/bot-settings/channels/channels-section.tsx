import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { Button, ErrorLine, IconButton, ModalShell, Plate, SettingsCard, StatusTag, TextLink } from "@/ui";
import { SonvikKeyConnect } from "@/voice";
import { botPath, reloadErrorOf, useBotResource } from "../bot-api";
import { Hint, RowList, Unloaded } from "../section-parts";
import { useKeyedActions } from "../use-keyed-actions";
import { type BotChannel, CHANNEL_CATALOG } from "./channel-catalog";
import { VoiceChannelSettings } from "./voice-channel-settings";

interface ChannelList {
  readonly channels: readonly BotChannel[];
  readonly manageUrl?: string;
}

export function BotChannelsSection({ bot }: { readonly bot: Bot }) {
  const list = useBotResource<ChannelList>(bot.id, "channels");
  const actions = useKeyedActions();
  const [confirming, setConfirming] = useState<BotChannel["id"]>();
  const manageUrl = list.data?.manageUrl;

  function disconnect(id: BotChannel["id"]) {
    setConfirming(undefined);
    void actions.run(id, () =>
      fetchLocalApi(botPath(bot.id, `channels/${id}`), { method: "DELETE" }).then(list.reload),
    );
  }

  return (
    <SettingsCard
      title="Channels"
      subtitle={`Where ${bot.name} answers besides this app: Slack, Inkbox for iMessage, texts, calls and email, and Sonvik for live voice. Sonvik connects here; the others connect on the web.`}
      action={
        <IconButton
          icon={<RefreshCw />}
          label="Refresh channels"
          className="-mr-1.5"
          busy={actions.isRunning("refresh")}
          onClick={() => actions.run("refresh", list.reload)}
        />
      }
    >
      <Unloaded resource={list}>Checking…</Unloaded>
      <RowList>
        {list.data?.channels.map((channel) => (
          <li key={channel.id} className="grid grid-cols-1 gap-3">
            <ChannelRow
              channel={channel}
              isDisconnecting={actions.isRunning(channel.id)}
              onDisconnect={() => setConfirming(channel.id)}
            />
            {channel.id === "sonvik" &&
              (channel.installed ? (
                <VoiceChannelSettings botId={bot.id} />
              ) : (
                <SonvikKeyConnect botId={bot.id} webUrl={channel.connectUrl} onConnected={list.reload} />
              ))}
          </li>
        ))}
      </RowList>
      <ErrorLine text={actions.error || reloadErrorOf(list)} />
      {manageUrl && (
        <Hint className="mt-3 border-t pt-3">
          Channel bindings and per-channel models live on{" "}
          <TextLink onClick={() => openExternalLink(manageUrl)}>the web dashboard</TextLink>.
        </Hint>
      )}
      {confirming && (
        <ModalShell
          open
          title={`Disconnect ${CHANNEL_CATALOG[confirming].name} from ${bot.name}?`}
          body="People there will stop reaching this bot."
          confirmLabel="Disconnect"
          onCancel={() => setConfirming(undefined)}
          onConfirm={() => disconnect(confirming)}
        />
      )}
    </SettingsCard>
  );
}

interface ChannelRowProps {
  readonly channel: BotChannel;
  readonly isDisconnecting: boolean;
  readonly onDisconnect: () => void;
}

function ChannelRow({ channel, isDisconnecting, onDisconnect }: ChannelRowProps) {
  const { id, installed, connectUrl, manageUrl, unavailableReason } = channel;
  const { name, description, icon: Icon } = CHANNEL_CATALOG[id];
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
              busy={isDisconnecting}
              title={id === "sonvik" ? "Live voice stops working for this bot" : undefined}
              onClick={onDisconnect}
            >
              {isDisconnecting ? "Disconnecting…" : "Disconnect"}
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
      </div>
    </div>
  );
}
