import { Monitor, Plus, RefreshCw, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { teamLabel } from "@/lib/bots/team";
import { useObservable } from "@/lib/observable/observable";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { useDispatch } from "@/store";
import { Banner, Button, IconButton, useQuestion } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { TeamSection } from "../model/team-section";
import { ComputerCard } from "./computer-card";
import { CreationForm } from "./creation-form";
import type { ComputerDrop, TeamComputer } from "./team-computer";
import { TeamComputers } from "./team-computers";

const POLL_MS = 20_000;

export interface TeamComputersPanelProps {
  readonly open: boolean;
  /** A computer that was dropped on a team of the canvas. */
  readonly drop?: ComputerDrop;
  readonly sections: readonly TeamSection[];
  readonly onClose: () => void;
  /** Called when the panel has started to handle the drop. */
  readonly onDropHandled: () => void;
  /** Called after each load. */
  readonly onChange: (computers: readonly TeamComputer[]) => void;
}

/**
 * The panel of the cloud computers that teams share. Keep it mounted while it is closed: the team map gets its
 * computers through `onChange`, and unmounting ends the user's control of a desktop.
 */
export function TeamComputersPanel({ open, drop, onDropHandled, onChange, ...props }: TeamComputersPanelProps) {
  const [computers] = useState(() => new TeamComputers());
  const { list } = useObservable(computers);
  const [ask, question] = useQuestion();
  useEffect(() => computers.follow(), [computers]);

  const report = useEffectEvent(onChange);
  useEffect(() => {
    if (list) report(list.computers);
  }, [list]);

  async function assign(id: string, section: string | null) {
    const { list, running } = computers.get();
    const computer = list?.computers.find((candidate) => candidate.id === id);
    if (!computer || running !== undefined || computer.section === section) return;
    if (computer.section !== null && section !== null) {
      return computers.change({ actionError: unassignFirstText(computer.name, computer.section) });
    }
    computers.change({ actionError: "" });
    if (await ask(questionFor(computer, section))) await computers.assignToTeam(id, section);
  }

  const handleDrop = useEffectEvent(({ id, section }: ComputerDrop) => {
    void assign(id, section);
    onDropHandled();
  });
  const isListed = list !== undefined;
  useEffect(() => {
    if (drop && isListed) handleDrop(drop);
  }, [drop, isListed]);

  return (
    <>
      {open && <OpenPanel computers={computers} onAssign={(id, section) => void assign(id, section)} {...props} />}
      {question}
    </>
  );
}

interface OpenPanelProps extends Pick<TeamComputersPanelProps, "sections" | "onClose"> {
  readonly computers: TeamComputers;
  readonly onAssign: (id: string, section: string | null) => void;
}

function OpenPanel({ computers, sections, onClose, onAssign }: OpenPanelProps) {
  const dispatch = useDispatch();
  const { list, isLoading, loadError, actionError, running, isFormOpen } = useObservable(computers);
  const isBusy = running !== undefined;
  const problem = actionError || loadError || list?.problem;
  const panel = useRef<HTMLElement>(null);
  const lastFocused = useRef<HTMLElement>(null);
  useReturnFocus();
  // biome-ignore lint/correctness/useExhaustiveDependencies: an action disables the pressed control, and the new list may remove it
  useEffect(() => {
    if (!isBusy && lastFocused.current && isFocusLost()) focusFirstOf([lastFocused.current, panel.current]);
  }, [isBusy, list]);
  useEffect(() => computers.markPanelOpen(), [computers]);
  useEffect(() => pollWhileVisible(() => computers.refresh(), POLL_MS, { immediately: true }), [computers]);

  function closeOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape" || event.defaultPrevented) return;
    event.preventDefault();
    onClose();
  }
  function refresh() {
    computers.change({ actionError: "" });
    void computers.reload();
  }
  function openComputerSettings() {
    onClose();
    dispatch({ type: "toggleAppSettings", open: true, section: "computer" });
  }

  return (
    <aside
      ref={panel}
      tabIndex={-1}
      aria-label="Team computers"
      className="flex w-75 max-w-[90vw] flex-none flex-col border-l bg-panel outline-none max-md:absolute max-md:inset-y-0 max-md:right-0 max-md:z-20 max-md:shadow-lg"
      onFocus={({ target }) => {
        lastFocused.current = target;
      }}
      onBlur={({ target, relatedTarget }) => {
        const hasUserLeft = !relatedTarget && !target.matches(":disabled");
        if (hasUserLeft) lastFocused.current = null;
      }}
      onKeyDown={closeOnEscape}
    >
      <header className="flex h-13.5 flex-none items-center gap-2 border-b pr-2.5 pl-4">
        <Monitor className="text-ink-tertiary" />
        <h2 className="min-w-0 flex-1 truncate font-semibold text-base">Computers</h2>
        <IconButton
          icon={<RefreshCw className={classNames(isLoading && "animate-spin")} />}
          label="Refresh computers"
          disabled={isLoading || isBusy}
          onClick={refresh}
        />
        <IconButton icon={<X />} label="Close computers" autoFocus onClick={onClose} />
      </header>
      <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-3">
        <p className="px-1 text-ink-secondary text-sm">
          Drag a computer onto a team, or choose its team below. Bots on Auto will use it.
        </p>
        {problem && <Banner>{problem}</Banner>}
        {list && !list.configured && (
          <Banner tone="warning" action={<Button onClick={openComputerSettings}>Connect Box</Button>}>
            Connect your Box account before creating a cloud computer.
          </Banner>
        )}
        {isFormOpen ? (
          <CreationForm computers={computers} />
        ) : (
          <Button
            variant="plain"
            size="large"
            icon={<Plus />}
            className="border border-control border-dashed"
            disabled={isBusy}
            onClick={() => computers.change({ isFormOpen: true })}
          >
            New Box computer
          </Button>
        )}
        {list?.computers.map((computer) => (
          <ComputerCard
            key={computer.id}
            computer={computer}
            computers={computers}
            sections={sections}
            onAssign={(section) => onAssign(computer.id, section)}
          />
        ))}
      </div>
      <footer className="flex-none border-t p-2">
        <Button variant="plain" className="w-full" onClick={openComputerSettings}>
          Local VM and other computers…
        </Button>
      </footer>
    </aside>
  );
}

function unassignFirstText(name: string, section: string): string {
  const move = `Unassign ${name} from ${teamLabel(section)} before moving it to another team.`;
  return `${move} Its files and signed-in accounts stay on the computer.`;
}

function questionFor({ name }: TeamComputer, section: string | null) {
  const computer = name || "computer";
  if (section === null) {
    return {
      title: `Unassign ${computer}?`,
      body: "This removes the team default. It does not stop or delete the computer, its files or its logins. Review the bots' Auto routing before their next task.",
      confirmLabel: "Unassign computer",
    };
  }
  return {
    title: `Assign ${computer} to ${teamLabel(section)}?`,
    body: "Bots on Auto in this team will share this computer's files and signed-in accounts. Explicit bot computer settings stay unchanged. Only one bot can use the desktop at a time. This does not move the VYM server or enable 24/7 hosting.",
    confirmLabel: "Assign computer",
  };
}
