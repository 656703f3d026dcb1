import { Inbox } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { allThreadEntries } from "@/lib/threads/thread-entries";
import { type AppState, useAppStore, useDispatch } from "@/store";
import { Badge, IconButton, Popover, usePopover } from "@/ui";
import { NeedsYouInbox } from "./NeedsYouInbox";
import { collectNeedsYou, needsYouCount } from "./needs-you";

/** The way to what waits for the person, with its count. */
export function ActiveThreads({ onOpen }: { readonly onOpen?: () => void }) {
  const popover = usePopover("dialog");
  const count = useAppStore((state) => needsYouCount(inboxOf(state)));
  const countLabel = translate(count === 1 ? "statusStrip.needsOne" : "statusStrip.needsMany", { count });
  return (
    <>
      <span className="relative">
        <IconButton
          icon={<Inbox />}
          label={translate("attention.title")}
          hint={count > 0 ? `${translate("attention.title")} · ${countLabel}` : undefined}
          {...popover.trigger}
        />
        {count > 0 && (
          <Badge tone="warning" solid className="pointer-events-none absolute -top-1 -right-1">
            {count > 9 ? "9+" : count}
          </Badge>
        )}
      </span>
      <Popover
        label={translate("attention.title")}
        align="end"
        width={352}
        className="max-h-[min(72dvh,620px)] p-1!"
        {...popover.popover}
      >
        <OpenInbox onOpen={onOpen} onClose={popover.close} />
      </Popover>
    </>
  );
}

function OpenInbox({ onOpen, onClose }: { readonly onOpen?: () => void; readonly onClose: () => void }) {
  const dispatch = useDispatch();
  const state = useAppStore(({ bots, routineRuns, pendingQueued }) => ({ bots, routineRuns, pendingQueued }));
  return (
    <>
      <h2 className="px-2 pt-2 pb-1 font-semibold">{translate("today.needsYou")}</h2>
      <NeedsYouInbox
        inbox={inboxOf(state)}
        onClose={onClose}
        onJump={(thread) => {
          dispatch({ type: "switchTask", ...thread });
          onOpen?.();
        }}
      />
    </>
  );
}

function inboxOf({ bots, routineRuns, pendingQueued }: Pick<AppState, "bots" | "routineRuns" | "pendingQueued">) {
  return collectNeedsYou(bots, routineRuns, allThreadEntries(bots, pendingQueued));
}
