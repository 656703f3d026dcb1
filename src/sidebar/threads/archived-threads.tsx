import { ChevronDown, ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadEntry } from "@/lib/threads/thread-entries";
import { TreeButton } from "./tree-item";

export interface ArchivedThreadsProps {
  readonly threads: readonly ThreadEntry[];
  readonly renderRow: (thread: ThreadEntry) => ReactNode;
}

/** A bot's archived threads, collapsed by default. */
export function ArchivedThreads({ threads, renderRow }: ArchivedThreadsProps) {
  const [isOpen, setOpen] = useState(false);
  if (threads.length === 0) return null;
  return (
    <>
      <TreeButton aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {isOpen ? <ChevronDown className="size-3" /> : <ChevronRight className="size-3" />}
        {translate("task.archivedList", { count: threads.length })}
      </TreeButton>
      {isOpen && threads.map(renderRow)}
    </>
  );
}
