import { ChevronDown, MessagesSquare, Reply } from "lucide-react";
import { type ReactNode, Suspense, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { classNames } from "@/ui/class-names";
import { responderLabel } from "../members/responder-options";
import { ResponderSheet } from "./responder-sheet";

const ThreadsSheet = lazy(() => import("./threads-sheet").then(({ ThreadsSheet }) => ({ default: ThreadsSheet })));

export interface PhoneGroupBarProps {
  readonly group: Group;
  readonly members: readonly Bot[];
}

/** The phone layout's controls for the thread and the default responder. */
export function PhoneGroupBar({ group, members }: PhoneGroupBarProps) {
  const [open, setOpen] = useState<"threads" | "responder">();
  const { tasks, threadId } = group;
  const title = tasks.find((task) => task.threadId === threadId)?.title || translate("task.newShort");
  const close = () => setOpen(undefined);
  return (
    <div data-testid="phone-group-bar" className="flex flex-none gap-2 border-b px-3 py-2">
      <Pill
        icon={<MessagesSquare />}
        label={translate("phone.room.threadsAria", { title })}
        className="flex-1"
        onClick={() => setOpen("threads")}
      >
        <span dir="auto" className="truncate">
          {title}
        </span>
        {tasks.length > 1 && <span className="fact flex-none text-ink-secondary text-sm">{tasks.length}</span>}
      </Pill>
      <Pill
        icon={<Reply />}
        label={`${translate("room.responder.aria")}: ${responderLabel(group, members)}`}
        className="max-w-[52%]"
        onClick={() => setOpen("responder")}
      >
        <span className="truncate">{responderLabel(group, members)}</span>
      </Pill>
      {open === "threads" && (
        <Suspense>
          <ThreadsSheet group={group} onClose={close} />
        </Suspense>
      )}
      {open === "responder" && <ResponderSheet group={group} members={members} onClose={close} />}
    </div>
  );
}

interface PillProps {
  readonly icon: ReactNode;
  /** The accessible name and the tooltip. It contains the visible text. */
  readonly label: string;
  readonly className: string;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

function Pill({ icon, label, className, onClick, children }: PillProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-haspopup="dialog"
      className={classNames(
        "flex h-9 min-w-0 items-center gap-2 rounded-full border bg-raised px-3.5 font-medium text-base",
        className,
      )}
      onClick={onClick}
    >
      <span className="flex-none text-ink-secondary">{icon}</span>
      {children}
      <ChevronDown className="ml-auto size-3.5 flex-none text-ink-secondary" />
    </button>
  );
}
