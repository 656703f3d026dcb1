import type { ReactNode } from "react";
import type { Bot } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { BotAccessSection } from "../access/access-section";
import { BotAlertsSection } from "../alerts-section";
import { BotChangesSection } from "../changes/changes-section";
import { BotChannelsSection } from "../channels/channels-section";
import { BotExperimentalSection } from "../experimental-section";
import { BotHistorySection } from "../history/history-section";
import { BotIdentitySection } from "../identity/identity-section";
import { MemorySection } from "../memory/memory-section";
import { BotModelSection } from "../model-section";
import { BotOverviewSection } from "../overview/overview-section";
import { useBotOverview } from "../overview/use-bot-overview";
import { BotPermissionsSection } from "../permissions-section";
import { RoutinesSection } from "../routines-section";
import { BotSecretsSection } from "../secrets/secrets-section";
import { LearnedSkillsSection } from "../skills/learned-skills-section";
import { SkillLibrarySection } from "../skills/skill-library-section";
import { SoulSection } from "../soul/soul-section";
import { BotUsageSection } from "../usage-section";
import { useBotSettingsDerived } from "../use-bot-settings-derived";
import type { BotSettingsSectionId } from "./sections";

type SectionContents = Readonly<Partial<Record<BotSettingsSectionId, ReactNode>>>;

/** The content of each section; the panel mounts only the open one. A section without an entry is not listed. */
export function useSectionContents(bot: Bot, openId: string | undefined): SectionContents {
  const dispatch = useDispatch();
  const derived = useBotSettingsDerived(bot);
  const currentId = useAppStore(({ botSettingsSection }) => botSettingsSection);
  const overview = useBotOverview(bot, currentId === "overview");

  function startSetup() {
    dispatch({ type: "toggleSettings", open: false });
    dispatch({ type: "send", botId: bot.id, threadId: bot.threadId, text: "/setup" });
  }

  const contents: SectionContents = {
    overview: (
      <BotOverviewSection
        {...overview}
        canOpen={(section) => section in contents}
        onOpen={(section) => dispatch({ type: "toggleSettings", open: true, section })}
        onSetup={derived.canCoordinate && !bot.busy ? startSetup : undefined}
      />
    ),
    identity: <BotIdentitySection bot={bot} derived={derived} />,
    soul: <SoulSection bot={bot} derived={derived} />,
    skills: (
      <>
        <LearnedSkillsSection botId={bot.id} />
        <SkillLibrarySection bot={bot} />
      </>
    ),
    memory: <MemorySection bot={bot} active={openId === "memory"} />,
    routines: <RoutinesSection key={bot.id} bot={bot} />,
    channels: <BotChannelsSection bot={bot} />,
    secrets: <BotSecretsSection bot={bot} />,
    changes: <BotChangesSection bot={bot} />,
    access: <BotAccessSection bot={bot} derived={derived} />,
    model: <BotModelSection bot={bot} derived={derived} />,
    permissions: <BotPermissionsSection bot={bot} derived={derived} />,
    voice: <BotAlertsSection bot={bot} derived={derived} />,
    history: <BotHistorySection bot={bot} />,
    usage: <BotUsageSection bot={bot} derived={derived} />,
    experimental: <BotExperimentalSection bot={bot} />,
  };
  return contents;
}
