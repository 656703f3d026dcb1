import { useState } from "react";
import { teamLabel, teamOf } from "@/lib/bots/team";
import { useAppStore } from "@/store";
import { Button, Disclosure } from "@/ui";
import { Hint } from "../section-parts";

interface ManagedTeamsPickerProps {
  readonly botName: string;
  readonly ownTeam: string;
  readonly allowed: readonly string[];
  readonly onSave: (teams: readonly string[]) => void;
}

/**
 * Chooses the additional teams that a team's lead may coordinate. The React key must change with the bot and with
 * `allowed`, because the selection starts as `allowed`.
 */
export function ManagedTeamsPicker({ botName, ownTeam, allowed, onSave }: ManagedTeamsPickerProps) {
  const teams = useAppStore(({ sections, bots, groups }) => {
    const all = new Set(["", ...sections, ...[...bots, ...groups].map(({ section }) => teamOf(section)), ...allowed]);
    return [...all].filter((team) => team !== ownTeam).sort();
  });
  const [chosen, setChosen] = useState(allowed);
  const isChanged = JSON.stringify([...chosen].sort()) !== JSON.stringify([...allowed].sort());
  const toggleTeam = (team: string) =>
    setChosen(chosen.includes(team) ? chosen.filter((other) => other !== team) : [...chosen, team]);
  return (
    <div className="mt-3">
      <Disclosure label="Additional teams">
        <Hint>
          Let {botName} coordinate bots and propose setup changes in the teams you select. Your own team is already
          included. Other bots keep their permissions, and unrelated chat history stays private.
        </Hint>
        {teams.length === 0 && <Hint>Create another team to coordinate across teams.</Hint>}
        <div className="grid max-h-48 grid-cols-1 gap-1 overflow-y-auto">
          {teams.map((team) => (
            <label key={team} className="flex min-h-control items-center gap-2">
              <input type="checkbox" checked={chosen.includes(team)} onChange={() => toggleTeam(team)} />
              <span className="min-w-0 truncate">{teamLabel(team)}</span>
            </label>
          ))}
        </div>
        <Button className="justify-self-start" disabled={!isChanged} onClick={() => onSave(chosen)}>
          Save team access
        </Button>
      </Disclosure>
    </div>
  );
}
