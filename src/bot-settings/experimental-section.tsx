import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { BotFeature } from "@/lib/records/bot-profile";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { cloudRooms } from "@/rooms";
import { useAppStore } from "@/store";
import { ErrorLine, LoadedView, SettingsCard, StatusTag, Switch } from "@/ui";
import { botPath, useBotResource } from "./bot-api";
import { Hint, RowList } from "./section-parts";

const ROOMS_FEATURE = "agent_rooms";

interface FeatureList {
  readonly features: readonly BotFeature[];
}

export function BotExperimentalSection({ bot }: { readonly bot: Bot }) {
  const list = useBotResource<FeatureList>(bot.id, "features");
  return (
    <SettingsCard
      title="Experimental"
      subtitle={`Early features for ${bot.name}. A switch here changes this bot for everyone who uses it, the same as the project's Experimental settings on the web.`}
    >
      <LoadedView of={list} loading="Checking…">
        {({ features }) => (
          <>
            {features.length === 0 && <Hint>No experimental features are offered right now.</Hint>}
            <RowList>
              {features.map((feature) => (
                <FeatureRow key={feature.key} bot={bot} feature={feature} onChanged={list.replace} />
              ))}
            </RowList>
          </>
        )}
      </LoadedView>
    </SettingsCard>
  );
}

interface FeatureRowProps {
  readonly bot: Bot;
  readonly feature: BotFeature;
  readonly onChanged: (list: FeatureList) => void;
}

function FeatureRow({ bot, feature, onChanged }: FeatureRowProps) {
  const { key, name, description, enabled } = feature;
  const path = botPath(bot.id, `features/${encodeURIComponent(key)}`);
  const { isRunning, error, run } = useAction({ key: path, title: `${name} for ${bot.name}` });

  function toggleFeature() {
    void run(async () => {
      onChanged(await fetchLocalApi(path, { method: "PATCH", json: { enabled: !enabled } }));
      if (key === ROOMS_FEATURE) void cloudRooms.reload(); // shows or hides the Rooms section
    });
  }
  return (
    <li>
      <div className="flex items-center gap-4">
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
            <span className="font-medium">{name}</span>
            <StabilityTag stability={feature.stability} />
            <span className="text-ink-secondary text-xs">{featureStateLabel(feature)}</span>
          </div>
          {description && <Hint className="mt-1">{description}</Hint>}
          {key === ROOMS_FEATURE && !enabled && <OlderChatsHint />}
        </div>
        <Switch aria-label={name} checked={isRunning ? !enabled : enabled} busy={isRunning} onClick={toggleFeature} />
      </div>
      <ErrorLine text={error} />
    </li>
  );
}

/** Warns that enabling Rooms for the first bot turns off the user's group chats. */
function OlderChatsHint() {
  const areRoomsInUse = useCloudRoomsEnabled();
  const hasGroupChats = useAppStore(({ groups }) => groups.length > 0);
  if (areRoomsInUse || !hasGroupChats) return null;
  return <Hint className="mt-1">{translate("rooms.offOlderChats")}</Hint>;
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
