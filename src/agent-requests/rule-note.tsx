import { OctagonX, Settings } from "lucide-react";
import { z } from "zod";
import { ruleNoteTexts } from "@/lib/approvals/rule-note-texts";
import { undoRequestFor } from "@/lib/approvals/undo-self-setup";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import type { RuleNote as Note } from "@/lib/records/message";
import { toolCallLabel } from "@/lib/tools/tool-label";
import { useAppStore, useStore } from "@/store";
import { Button, Plate, Tooltip } from "@/ui";

export interface RuleNoteProps {
  readonly note: Note;
  readonly messageId: string;
  readonly botId: string;
  readonly threadId: string;
}

/** Reports the effect of a user's rule: it blocked an action, or let the bot change its own setup (with Undo). */
export function RuleNote({ note, ...place }: RuleNoteProps) {
  const isBlocked = note.kind === "blocked";
  const { text, detail } = isBlocked
    ? ruleNoteTexts(note.wording)
    : { text: toolCallLabel({ name: "", spoken: note.text }), detail: note.detail };
  return (
    <div className="flex min-h-control items-center gap-2.5">
      <Plate tone={isBlocked ? "danger" : "accent"}>
        {isBlocked ? <OctagonX className="size-3" /> : <Settings className="size-3" />}
      </Plate>
      <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2.5">
        <span className="wrap-anywhere">{text}</span>
        <span className="fact min-w-0 flex-1 basis-60 truncate text-ink-secondary" title={detail}>
          {detail.split("\n")[0]}
        </span>
      </span>
      {note.kind === "self" && note.undo && <Undo request={note.undo} {...place} />}
    </div>
  );
}

interface UndoProps extends Omit<RuleNoteProps, "note"> {
  /** The prompt that asks the bot to undo the change. */
  readonly request: string;
}

const flag = z.boolean();

function Undo({ request, messageId, botId, threadId }: UndoProps) {
  const store = useStore();
  const { value: isSent, change: setSent } = useKeptInput(`undone ${messageId}`, false, flag);
  const isBusy = useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    return bot?.tasks.find((thread) => thread.threadId === threadId)?.busy ?? bot?.busy ?? false;
  });
  const hint = translate(isBusy ? "ruleNote.undoBusy" : "ruleNote.undoHint");
  function requestUndo() {
    const bot = store.state().bots.find(({ id }) => id === botId);
    const text = undoRequestFor(request, messageId, bot?.threadId === threadId ? bot.messages : []);
    setSent(true);
    store.dispatch({ type: "send", botId, threadId, text, onError: () => setSent(false) });
  }
  return (
    <Tooltip text={hint}>
      <Button aria-description={hint} disabled={isBusy || isSent} onClick={requestUndo}>
        {translate(isSent ? "ruleNote.undoSent" : "common.undo")}
      </Button>
    </Tooltip>
  );
}
