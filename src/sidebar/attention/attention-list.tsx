import { Activity, PinOff } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
import { useOpenThread } from "../use-open-thread";
import { AttentionRows } from "./attention-rows";
import { useAttentionEntries } from "./use-attention-entries";

export interface AttentionListProps {
  readonly isCompact: boolean;
  readonly onUnpin: () => void;
}

/** The panel of active threads that the user can pin above the bot list. */
export function AttentionList({ isCompact, onUnpin }: AttentionListProps) {
  const entries = useAttentionEntries();
  const openThread = useOpenThread();
  return (
    <section
      data-testid="sidebar-attention-panel"
      aria-label={translate("attention.title")}
      className={`mx-2.5 mt-2 flex-none rounded-lg p-1 inset-ring inset-ring-hairline ${isCompact ? "mb-1" : "mb-2"}`}
    >
      <header className="flex items-center gap-1.5 pl-2 text-ink-secondary text-xs">
        <Activity className="size-3" />
        <h2 className="font-medium">{translate("attention.title")}</h2>
        {entries.length > 0 && <span className="fact">{entries.length}</span>}
        <IconButton
          icon={<PinOff className="size-3.5" />}
          label={translate("attention.unpin")}
          className="ml-auto size-6!"
          onClick={onUnpin}
        />
      </header>
      {/* A fixed height: the bots below stay where they are when a thread starts or ends. */}
      <div className="h-33 max-h-[30dvh] overflow-y-auto">
        {entries.length === 0 && <p className="px-2 py-1 text-ink-secondary text-sm">{translate("attention.empty")}</p>}
        <AttentionRows entries={entries} onJump={({ botId, task }) => openThread({ botId, threadId: task.threadId })} />
      </div>
    </section>
  );
}
