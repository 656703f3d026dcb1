import { teamLabel } from "@/lib/bots/team";
import { useObservable } from "@/lib/observable/observable";
import { Button, ButtonLink, SelectField, Tooltip } from "@/ui";
import type { TeamSection } from "../model/team-section";
import { DragHandle } from "./drag-handle";
import type { TeamComputer } from "./team-computer";
import type { TeamComputers } from "./team-computers";

const READY_STATES: ReadonlySet<string> = new Set(["idle", "ready", "running"]);
const STARTING_STATES: ReadonlySet<string> = new Set(["init", "provisioning", "provisioned", "cloning", "starting"]);

export interface ComputerCardProps {
  readonly computer: TeamComputer;
  readonly computers: TeamComputers;
  readonly sections: readonly TeamSection[];
  /** Asks to assign the computer to a team; null removes it from its team. */
  readonly onAssign: (section: string | null) => void;
}

export function ComputerCard({ computer, computers, sections, onAssign }: ComputerCardProps) {
  const { id, name, state, section, problem } = computer;
  const { running } = useObservable(computers);
  return (
    <article aria-label={name} className="rounded-lg border bg-card p-3">
      <DragHandle
        computer={computer}
        detail={running === id ? "Updating…" : state}
        sections={sections}
        isDisabled={running !== undefined}
        onDrop={onAssign}
      />
      {problem && <p className="wrap-anywhere mt-2 text-danger text-sm">{problem}</p>}
      <TeamChoice computer={computer} sections={sections} isDisabled={running !== undefined} onAssign={onAssign} />
      {section !== null && <p className="mt-1.5 text-ink-secondary text-sm">Unassign to move to another team.</p>}
      <ComputerActions computer={computer} computers={computers} />
    </article>
  );
}

interface TeamChoiceProps extends Pick<ComputerCardProps, "computer" | "sections" | "onAssign"> {
  readonly isDisabled: boolean;
}

/**
 * Selects the computer's team. An assigned computer must leave its team before it can join another, so only its own
 * team is offered.
 */
function TeamChoice({ computer: { name, section }, sections, isDisabled, onAssign }: TeamChoiceProps) {
  const teams = section === null ? sections : [{ key: section, name: teamLabel(section) }];
  return (
    <SelectField
      label={`Team for ${name}`}
      className="mt-3"
      disabled={isDisabled}
      value={optionOf(section)}
      onChange={({ target }) => onAssign(teams.find(({ key }) => optionOf(key) === target.value)?.key ?? null)}
    >
      <option value={optionOf(null)}>Not assigned</option>
      {teams.map((team) => (
        <option key={team.key} value={optionOf(team.key)}>
          {team.name}
        </option>
      ))}
    </SelectField>
  );
}

/** The value of a team's `option` element. It has a prefix, because the default team's key is empty. */
function optionOf(section: string | null): string {
  return section === null ? "" : `team:${section}`;
}

function ComputerActions({ computer, computers }: Pick<ComputerCardProps, "computer" | "computers">) {
  const { id, state, held } = computer;
  const { running, controlledId, desktopUrl } = useObservable(computers);
  const isBusy = running !== undefined;
  const isControlled = controlledId === id;
  const isHeldByOther = held && !isControlled;
  const isReady = READY_STATES.has(state);
  return (
    <div className="mt-3 flex flex-wrap gap-2 empty:hidden">
      {isControlled && desktopUrl && <ButtonLink href={desktopUrl}>Open secure desktop ↗</ButtonLink>}
      {isReady && !isHeldByOther && !(isControlled && desktopUrl) && (
        <ActionButton
          label="Open desktop"
          hint="Pauses bot control while you use the desktop"
          isDisabled={isBusy}
          onPress={() => computers.openDesktop(id)}
        />
      )}
      {isReady && !held && !isControlled && (
        <Button disabled={isBusy} onClick={() => void computers.putToSleep(id)}>
          Sleep
        </Button>
      )}
      {!isReady && !STARTING_STATES.has(state) && (
        <ActionButton
          label="Start / retry"
          hint="Starts this Box; your provider's usage charges apply"
          isDisabled={isBusy || held}
          onPress={() => computers.provision(id)}
        />
      )}
      {isControlled && (
        <Button disabled={isBusy} onClick={() => void computers.returnDesktopToBots(id)}>
          Return to bots
        </Button>
      )}
      {isHeldByOther && (
        <ActionButton label="In use" hint="Another viewer has paused bot control on this desktop" isDisabled />
      )}
    </div>
  );
}

interface ActionButtonProps {
  readonly label: string;
  readonly hint: string;
  readonly isDisabled: boolean;
  readonly onPress?: () => Promise<void>;
}

function ActionButton({ label, hint, isDisabled, onPress }: ActionButtonProps) {
  return (
    <Tooltip text={hint}>
      <Button aria-description={hint} disabled={isDisabled} onClick={() => void onPress?.()}>
        {label}
      </Button>
    </Tooltip>
  );
}
