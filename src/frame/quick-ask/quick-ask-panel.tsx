import { type KeyboardEvent, useId, useState } from "react";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { sendToBot, useAppStore, useStore } from "@/store";
import { openOwnThread } from "@/store/open-own-thread";
import { FinderOption } from "../finder/finder-option";
import { FinderPanel } from "../finder/finder-panel";
import { entryForKey, findMention, type Mention, quickEntries } from "./quick-entries";
import { QuickEntryTile } from "./quick-entry-tile";

export interface QuickAskPanelProps {
  /** The label of the shortcut that opens the panel. */
  readonly shortcut: string;
  readonly onClose: () => void;
}

/** A grid of all conversations. The user can open one or send a question to its bot. */
export function QuickAskPanel({ shortcut, onClose }: QuickAskPanelProps) {
  const { bots, groups } = useAppStore((state) => ({ bots: state.bots, groups: state.groups }));
  const store = useStore();
  const { dispatch } = store;
  const listId = useId();
  const [typed, setTyped] = useState("");
  const [chosenIndex, setChosenIndex] = useState(0);
  const mention = findMention(bots, typed);
  const entries = quickEntries(bots, groups, typed);
  const highlighted = Math.min(chosenIndex, entries.length - 1);
  const idOf = (index: number) => `${listId}-${index}`;

  function showChats() {
    onClose();
    dispatch({ type: "toggleAppSettings", open: false }); // the dialog would cover the chat
    setAppMode("orvane");
  }
  function openChat(id: string) {
    showChats();
    dispatch({ type: "select", id });
  }
  function sendQuestion({ id: botId }: Bot, text: string) {
    showChats();
    const threadId = openOwnThread(store, botId);
    sendToBot(dispatch, botId, { threadId, text, requestText: text });
  }
  function handleEnter(withShift: boolean) {
    const entry = entries[highlighted];
    if (mention) sendQuestion(mention.bot, mention.question);
    else if (!withShift && entry) openChat(entry.id);
    else if (withShift && entry?.bot && typed.trim()) sendQuestion(entry.bot, typed.trim());
  }
  function handleKeyDown(event: KeyboardEvent): boolean {
    const next = entryForKey(event.key, highlighted, entries.length);
    if (next !== undefined) {
      setChosenIndex(next);
      document.getElementById(idOf(next))?.scrollIntoView({ block: "nearest" });
    } else if (event.key === "Enter") handleEnter(event.shiftKey);
    else return false;
    return true;
  }

  return (
    <FinderPanel
      label={translate("quick.title")}
      placeholder={translate("quick.placeholder")}
      typed={typed}
      onType={(text) => {
        setTyped(text);
        setChosenIndex(0);
      }}
      onKey={handleKeyDown}
      onClose={onClose}
      listId={listId}
      highlightedId={entries.length > 0 ? idOf(highlighted) : undefined}
      listClassName="grid auto-rows-min grid-cols-3 gap-1"
      emptyText={translate("quick.none")}
      below={<Hint mention={mention} />}
      footer={
        <footer className="flex flex-none justify-between gap-4 border-t px-4 py-2.5 text-ink-secondary text-sm">
          <span>{translate("quick.hint")}</span>
          <span className="fact flex-none">{shortcut}</span>
        </footer>
      }
    >
      {entries.map((entry, index) => (
        <FinderOption
          key={entry.id}
          id={idOf(index)}
          isHighlighted={index === highlighted}
          onHover={() => setChosenIndex(index)}
          onClick={() => openChat(entry.id)}
          className="flex-col gap-1.5 rounded-lg p-3"
        >
          <QuickEntryTile entry={entry} />
        </FinderOption>
      ))}
    </FinderPanel>
  );
}

/** Explains what Enter will do with the typed text. */
function Hint({ mention }: { readonly mention: Mention | undefined }) {
  return (
    <p className="mt-1 text-ink-secondary text-sm">
      {mention ? (
        <>
          Enter sends to <b className="font-medium text-ink">{mention.bot.name}</b>: “{mention.question}”
        </>
      ) : (
        <>
          Type <span className="text-ink">@name your question</span> to ask, or Shift+Enter to send what you typed to
          the highlighted bot
        </>
      )}
    </p>
  );
}
