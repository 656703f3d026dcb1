import { Suspense, useCallback, useState } from "react";
import { fetchConnectedServices } from "@/connectors";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { useLoaded } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { shortDateOrTime } from "@/lib/time/recency";
import { useAppStore, useDispatch } from "@/store";
import { Banner, Button, ErrorLine, SettingsCard, StatusTag } from "@/ui";
import { botPath } from "../bot-api";
import { Hint, RowList } from "../section-parts";
import type { BotSettingsDerived, SectionProps, SectionWithUnstoredProps } from "../use-bot-settings-derived";
import { ApprovalRulesEditor } from "./approval-rules-editor";

const WorksOnCard = lazy(async () => ({ default: (await import("./works-on-card")).WorksOnCard }));
const BrowserCard = lazy(async () => ({ default: (await import("./browser-card")).BrowserCard }));

export function BotAccessSection({ bot, derived, showsUnstored = false }: SectionWithUnstoredProps) {
  return (
    <>
      {showsUnstored && (
        <Suspense>
          <WorksOnCard bot={bot} />
        </Suspense>
      )}
      <ConnectedAppsCard bot={bot} derived={derived} />
      {showsUnstored && (
        <Suspense>
          <BrowserCard bot={bot} derived={derived} />
        </Suspense>
      )}
      <WebhooksCard botId={bot.id} />
      <ApprovalRulesEditor bot={bot} approvalMode={derived.approvalMode} />
      <AlwaysAllowedCard bot={bot} />
    </>
  );
}

function ConnectedAppsCard({ bot, derived }: SectionProps) {
  const dispatch = useDispatch();
  function connectApp() {
    dispatch({ type: "toggleSettings", open: false });
    dispatch({ type: "togglePlugins", open: true, surface: "apps" });
  }
  return (
    <SettingsCard title="Connected apps" subtitle={connectedAppsText(derived)}>
      {derived.connectedAppsEnabled && <ConnectedApps botId={bot.id} />}
      {derived.connectedAppsEnabled && derived.connectedAppsConfigured && (
        <Button onClick={connectApp}>{translate("botAccess.connectApp")}</Button>
      )}
    </SettingsCard>
  );
}

function ConnectedApps({ botId }: { readonly botId: string }) {
  const [retries, setRetries] = useState(0);
  const load = useCallback(() => fetchConnectedServices(retries > 0, botId), [retries, botId]);
  const { status, value } = useLoaded(load);
  if (status === "loading") return null;
  if (!value?.authoritative) {
    return (
      <div className="mb-3">
        <Banner action={<Button onClick={() => setRetries(retries + 1)}>Try again</Button>}>
          {translate("connectors.empty.errorTitle")}
        </Banner>
      </div>
    );
  }
  const slugs = Object.keys(value.services).filter((slug) => value.services[slug]?.connected);
  if (slugs.length === 0) return <Hint className="mb-3">No apps connected yet.</Hint>;
  return (
    <ul className="mb-3 flex flex-wrap gap-1.5">
      {slugs.map((slug) => (
        <li key={slug}>
          <StatusTag>{slug}</StatusTag>
        </li>
      ))}
    </ul>
  );
}

function connectedAppsText(derived: BotSettingsDerived): string {
  if (!derived.connectedAppsConfigured) return "Connect apps in App Settings before giving this bot access.";
  if (!derived.canUseConnectedApps) return "This bot's current engine cannot use connected apps.";
  return derived.connectedAppsEnabled
    ? "Let this bot use your connected Gmail, Calendar, Slack, and other apps."
    : "Keep your connected apps unavailable to this bot.";
}

function WebhooksCard({ botId }: { readonly botId: string }) {
  const webhooks = useAppStore((state) => state.webhooks.filter((webhook) => webhook.botId === botId));
  const isLoaded = useAppStore(({ webhookIngress }) => webhookIngress !== null);
  return (
    <SettingsCard title="Webhooks" subtitle="Inbound triggers wired to this bot.">
      {isLoaded && webhooks.length === 0 && <Hint>No webhooks for this bot.</Hint>}
      <RowList>
        {webhooks.map(({ id, name, enabled, lastReceivedAt }) => (
          <li key={id} className="flex items-center gap-2">
            <span className="min-w-0 flex-1 truncate">{name}</span>
            {enabled ? <StatusTag tone="accent">Active</StatusTag> : <StatusTag>Paused</StatusTag>}
            {/* The platform reports only the last delivery, so their number is unknown. */}
            <Hint>{lastReceivedAt ? `Last delivery: ${shortDateOrTime(lastReceivedAt)}` : "No deliveries yet"}</Hint>
          </li>
        ))}
      </RowList>
    </SettingsCard>
  );
}

function AlwaysAllowedCard({ bot }: { readonly bot: Bot }) {
  return (
    <SettingsCard title="Always allowed" subtitle="Tools this bot no longer asks about.">
      {bot.alwaysAllow.length === 0 && <Hint>Nothing standing yet.</Hint>}
      <RowList>
        {bot.alwaysAllow.map((tool) => (
          <AllowedToolRow key={tool} bot={bot} tool={tool} />
        ))}
      </RowList>
    </SettingsCard>
  );
}

function AllowedToolRow({ bot, tool }: { readonly bot: Bot; readonly tool: string }) {
  const dispatch = useDispatch();
  const title = `Remove ${tool} from always allowed`;
  const removal = useAction({ title });
  const removeTool = () =>
    removal.run(async () => {
      const request = { method: "PATCH", json: { alwaysAllowRemoval: tool } };
      const saved = await fetchLocalApi<{ readonly bot: Bot }>(botPath(bot.id), request);
      dispatch({ type: "botPatched", bot: saved.bot });
    });
  return (
    <li>
      <div className="flex items-center gap-2">
        <span className="wrap-anywhere min-w-0 flex-1 font-mono text-sm">{tool}</span>
        <Button aria-label={title} disabled={removal.isRunning} onClick={removeTool}>
          Remove
        </Button>
      </div>
      <ErrorLine text={removal.error} />
    </li>
  );
}
