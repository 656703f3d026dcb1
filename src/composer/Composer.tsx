import { ArrowUp } from "lucide-react";
import { type KeyboardEvent, useReducer } from "react";
import { belongsToComposition } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { readDraft, writeDraft } from "./drafts";

/** Where the person writes to a bot. What stands there waits in its thread until it is sent. */
export function Composer({ bot }: { readonly bot: Bot }) {
  const { id: botId, threadId, name } = bot;
  const dispatch = useDispatch();
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  const text = readDraft(botId, threadId);

  function write(next: string) {
    writeDraft(botId, threadId, next);
    drawAgain();
  }
  function send() {
    if (!text.trim()) return;
    write("");
    dispatch({
      type: "send",
      botId,
      threadId,
      text,
      // What was refused goes back to where it was written, before what has been written since.
      onError: () => write([text, readDraft(botId, threadId)].filter(Boolean).join("\n\n")),
    });
  }
  function sendOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || belongsToComposition(event.nativeEvent)) return;
    event.preventDefault();
    send();
  }

  const placeholder = translate("composer.placeholder.bot", { name });
  return (
    <div className="flex items-end gap-1 rounded-xl bg-card p-1.5 shadow-sm inset-ring inset-ring-hairline">
      <textarea
        rows={1}
        value={text}
        aria-label={placeholder}
        placeholder={placeholder}
        onChange={(event) => write(event.target.value)}
        onKeyDown={sendOnEnter}
        className="field-sizing-content max-h-52 min-w-0 flex-1 resize-none bg-transparent px-2 py-[calc((var(--spacing-button)-1.25rem)/2)] text-lg leading-5 outline-none"
      />
      {text.trim() && (
        <IconButton
          icon={<ArrowUp />}
          label={translate("chat.send")}
          variant="accent"
          size="large"
          className="rounded-md"
          onClick={send}
        />
      )}
    </div>
  );
}
