import { Inbox, Pin, PinOff } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { allThreadEntries } from "@/lib/threads/thread-entries";
import { isThreadWaiting } from "@/lib/threads/thread-state";
import { type AppState, useAppStore } from "@/store";
import { useDerived } from "@/store/use-derived";
import { Badge, Button, IconButton, Popover, usePopover } from "@/ui";
import { AttentionRows } from "../attention/attention-rows";
import { useAttentionEntries } from "../attention/use-attention-entries";
import { useOpenThread } from "../use-open-thread";
import { collectNeedsYou, needsYouCount } from "./needs-you";
import { NeedsYouInbox } from "./needs-you-inbox";

export interface ActiveThreadsProps {
  /** Opens the popover beside the button instead of below it, for the icons density. */
  readonly opensBeside: boolean;
  readonly isPinned: boolean;
  readonly onPin: (pinned: boolean) => void;
}

/** The inbox button with its count badge. Opens the needs-you inbox and the list of active threads. */
export function ActiveThreads({ opensBeside, isPinned, onPin }: ActiveThreadsProps) {
  const popover = usePopover("dialog");
  const { needed, active } = useAppStore((state) => ({
    needed: needsYouCount(selectInbox(state)),
    active: allThreadEntries(state).length,
  }));
  const count = needed || active;
  const title = translate("attention.title");
  return (
    <>
      <span className="relative">
        <IconButton
          icon={<Inbox />}
          label={title}
          hint={needed > 0 ? `${title} · ${needsYouText(needed)}` : undefined}
          {...popover.trigger}
        />
        {count > 0 && (
          <Badge
            tone={needed > 0 ? "warning" : "accent"}
            solid
            className="pointer-events-none absolute -top-1 -right-1"
          >
            {count > 9 ? "9+" : count}
          </Badge>
        )}
      </span>
      <Popover
        label={title}
        side={opensBeside ? "right" : "bottom"}
        align={opensBeside ? "start" : "end"}
        width={352}
        className="max-h-[min(72dvh,620px)] p-1!"
        {...popover.popover}
      >
        <OpenInbox isPinned={isPinned} onPin={onPin} onClose={popover.close} />
      </Popover>
    </>
  );
}

interface OpenInboxProps extends Pick<ActiveThreadsProps, "isPinned" | "onPin"> {
  readonly onClose: () => void;
}

function OpenInbox({ isPinned, onPin, onClose }: OpenInboxProps) {
  const openThread = useOpenThread();
  const inbox = useDerived(selectInbox);
  const entries = useAttentionEntries();
  return (
    <>
      <h2 className="px-2 pt-2 pb-1 font-semibold">{translate("today.needsYou")}</h2>
      <NeedsYouInbox inbox={inbox} onClose={onClose} onJump={openThread} />
      <header className="mt-1 flex items-center border-t pt-1 pl-2">
        <h2 className="flex-1 font-semibold">{translate("attention.title")}</h2>
        <Button variant="plain" icon={isPinned ? <PinOff /> : <Pin />} onClick={() => onPin(!isPinned)}>
          {translate(isPinned ? "attention.unpin" : "attention.pin")}
        </Button>
      </header>
      {entries.length === 0 && <p className="px-2 py-1.5 text-ink-secondary">{translate("attention.empty")}</p>}
      <AttentionRows
        // The inbox above lists the threads that wait for the user.
        entries={entries.filter(({ task }) => !isThreadWaiting(task))}
        onJump={({ botId, task }) => {
          onClose();
          openThread({ botId, threadId: task.threadId });
        }}
      />
    </>
  );
}

function selectInbox(state: AppState) {
  return collectNeedsYou(state.bots, state.routineRuns, allThreadEntries(state));
}

function needsYouText(count: number): string {
  return translate(count === 1 ? "statusStrip.needsOne" : "statusStrip.needsMany", { count });
}
