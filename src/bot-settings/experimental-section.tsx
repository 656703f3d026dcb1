import { useState } from "react";
import { cloudRooms } from "@/cloud-rooms";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { BotFeature } from "@/lib/records/bot-profile";
import { ErrorLine, SettingsCard, StatusTag, Switch } from "@/ui";
import { botPath, reloadErrorOf, useBotResource } from "./bot-api";
import { Hint, RowList, Unloaded } from "./section-parts";
import { useKeyedActions } from "./use-keyed-actions";

interface FeatureList {
  readonly features: readonly BotFeature[];
}

export function BotExperimentalSection({ bot }: { readonly bot: Bot }) {
  const list = useBotResource<FeatureList>(bot.id, "features");
  const changes = useKeyedActions();
  const [requested, setRequested] = useState<Readonly<Record<string, boolean>>>({});
  const features = list.data?.features;

  function toggle({ key, enabled }: BotFeature) {
    setRequested({ ...requested, [key]: !enabled });
    const request = { method: "PATCH", json: { enabled: !enabled } };
    void changes.run(key, async () => {
      list.replace(await fetchLocalApi(botPath(bot.id, `features/${encodeURIComponent(key)}`), request));
      if (key === "agent_rooms") void cloudRooms.reload(); // shows or hides the Rooms section
    });
  }

  return (
    <SettingsCard
      title="Experimental"
      subtitle={`Early features for ${bot.name}. A switch here changes this bot for everyone who uses it, the same as the project's Experimental settings on the web.`}
    >
      <Unloaded resource={list}>Checking…</Unloaded>
      {features?.length === 0 && <Hint>No experimental features are offered right now.</Hint>}
      <RowList>
        {features?.map((feature) => {
          const { key, name, description, enabled } = feature;
          const isPending = changes.isRunning(key);
          return (
            <li key={key} className="flex items-center gap-4">
              <div className="min-w-0 flex-1">
                <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
                  <span className="font-medium">{name}</span>
                  <StabilityTag stability={feature.stability} />
                  <span className="text-ink-secondary text-xs">{featureStateLabel(feature)}</span>
                </div>
                {description && <Hint className="mt-1">{description}</Hint>}
              </div>
              <Switch
                aria-label={name}
                checked={isPending ? requested[key] === true : enabled}
                busy={isPending}
                onClick={() => toggle(feature)}
              />
            </li>
          );
        })}
      </RowList>
      <ErrorLine text={changes.error || reloadErrorOf(list)} />
    </SettingsCard>
  );
}

function StabilityTag({ stability }: Pick<BotFeature, "stability">) {
  if (stability === "stable") return <StatusTag>Stable</StatusTag>;
  return stability === "beta" ? (
    <StatusTag tone="warning">Beta</StatusTag>
  ) : (
    <StatusTag tone="accent">Experimental</StatusTag>
  );
}

function featureStateLabel({ overridden, enabled }: BotFeature): string {
  if (overridden) return "Set for this bot";
  return enabled ? "On by default" : "Off by default";
}
