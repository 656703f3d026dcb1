import { Crown } from "lucide-react";
import { teamLabel, teamOf } from "@/lib/bots/team";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";
import { Plate, Switch } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Hint } from "../section-parts";
import type { SectionProps } from "../use-bot-settings-derived";
import { ManagedTeamsPicker } from "./managed-teams-picker";

const CHIEF = "Chief of Staff";

/** Makes the bot the lead of its team, which has at most one. */
export function ChiefOfStaffCard({ bot, derived: { canCoordinate, patch } }: SectionProps) {
  const team = teamOf(bot.section);
  const currentChief = useAppStore(({ bots }) =>
    bots.find((other) => other.chiefOfStaff && teamOf(other.section) === team),
  );
  const isChief = bot.chiefOfStaff === true;
  return (
    <section className={classNames("rounded-lg border px-4 py-3.5", isChief && "border-accent")}>
      <div className="flex items-center gap-3">
        <Plate size="large" tone={isChief ? "accent" : undefined}>
          <Crown />
        </Plate>
        <div className="min-w-0 flex-1">
          <h3 className="font-medium">{CHIEF}</h3>
          <Hint>One for {teamLabel(team)}</Hint>
        </div>
        <Switch
          aria-label={CHIEF}
          checked={isChief}
          disabled={!isChief && !canCoordinate}
          title={!isChief && !canCoordinate ? "This engine cannot contact other bots" : undefined}
          onClick={() => patch({ chiefOfStaff: !isChief })}
        />
      </div>
      <Hint className="mt-3">{explanationText(bot, teamLabel(team), canCoordinate, currentChief)}</Hint>
      {isChief && (
        <ManagedTeamsPicker
          key={`${bot.id} ${JSON.stringify(bot.managedSections)}`}
          botName={bot.name}
          ownTeam={team}
          allowed={bot.managedSections ?? []}
          onSave={(managedSections) => patch({ managedSections, acknowledgePeerScope: true })}
        />
      )}
    </section>
  );
}

function explanationText(bot: Bot, teamName: string, canCoordinate: boolean, currentChief: Bot | undefined): string {
  if (bot.chiefOfStaff) {
    return canCoordinate
      ? `${bot.name} is the primary contact for ${teamName}. It can create and coordinate specialists in that team and join their work into one answer.`
      : "This bot still holds the role, but its current provider cannot contact teammates. Choose a provider that supports bot coordination.";
  }
  if (!canCoordinate) return "Choose a provider that supports bot coordination.";
  return currentChief
    ? `Make this bot the ${teamName} Chief and hand the role over from ${currentChief.name}.`
    : `Make this bot the primary contact for the ${teamName} team.`;
}
