import { capitalize } from "@shared/values/capitalize";
import { Fragment, type KeyboardEvent, useId, useState } from "react";
import { translate } from "@/lib/language/translate";
import { itemIndexForKey } from "@/lib/overlays/menu-keys";
import { foldText } from "@/lib/text/fold-text";
import { useAppStore, useDispatch } from "@/store";
import { useMessageSearch, useOpenHit } from "@/threads";
import { KeyCap } from "@/ui";
import { FinderOption } from "../finder/finder-option";
import { FinderPanel } from "../finder/finder-panel";
import { type PaletteEntry, paletteEntries } from "./palette-entries";
import { isPaletteKey } from "./palette-key";
import { PaletteRow } from "./palette-row";

const SEARCH = { debounceMs: 150, limit: 12 };

const HEADINGS = { bot: "sidebar.section.bots", group: "search.groups", message: "search.messages" } as const;

export interface PalettePanelProps {
  readonly onClose: () => void;
  readonly onChosen?: () => void;
}

/** Searches conversations by name and messages by text. */
export function PalettePanel({ onClose, onChosen }: PalettePanelProps) {
  const { bots, groups } = useAppStore((state) => ({ bots: state.bots, groups: state.groups }));
  const dispatch = useDispatch();
  const openHit = useOpenHit();
  const listId = useId();
  const [typed, setTyped] = useState("");
  const [chosenIndex, setChosenIndex] = useState(0);
  const query = foldText(typed.trim());
  const found = useMessageSearch(query, SEARCH);
  const hits = found && "hits" in found ? found.hits : [];
  const entries = paletteEntries({ bots, groups, hits }, query);
  const highlighted = Math.min(chosenIndex, entries.length - 1);
  const idOf = (index: number) => `${listId}-${index}`;

  function openEntry(entry: PaletteEntry | undefined) {
    if (!entry) return;
    onClose();
    onChosen?.();
    if (entry.kind === "message") void openHit(entry.hit);
    else dispatch({ type: "select", id: entry.kind === "bot" ? entry.bot.id : entry.group.id });
  }
  function handleKeyDown(event: KeyboardEvent): boolean {
    const isArrow = event.key === "ArrowDown" || event.key === "ArrowUp";
    const next = isArrow ? itemIndexForKey(event.key, highlighted, entries.length) : undefined;
    if (next !== undefined) {
      setChosenIndex(next);
      document.getElementById(idOf(next))?.scrollIntoView({ block: "nearest" });
    } else if (event.key === "Enter") openEntry(entries[highlighted]);
    else if (isPaletteKey(event.nativeEvent)) onClose();
    else return false;
    return true;
  }

  function emptyText(): string | undefined {
    if (!query) return translate("search.empty");
    if (found && "error" in found) return capitalize(translate("search.failed", { reason: found.error }));
    return found && translate("search.nothing", { query: typed });
  }

  return (
    <FinderPanel
      label={translate("search.palette")}
      placeholder={translate("search.placeholder")}
      typed={typed}
      onType={(text) => {
        setTyped(text);
        setChosenIndex(0);
      }}
      onKey={handleKeyDown}
      onClose={onClose}
      listId={listId}
      highlightedId={entries.length > 0 ? idOf(highlighted) : undefined}
      beside={<KeyCap>esc</KeyCap>}
      emptyText={emptyText()}
    >
      {entries.map((entry, index) => (
        <Fragment key={keyOf(entry)}>
          {entry.kind !== entries[index - 1]?.kind && (
            <div role="presentation" className="flex h-control items-center px-2 text-ink-secondary text-xs">
              {translate(HEADINGS[entry.kind])}
            </div>
          )}
          <FinderOption
            id={idOf(index)}
            isHighlighted={index === highlighted}
            onHover={() => setChosenIndex(index)}
            onClick={() => openEntry(entry)}
            className="min-h-9 items-center gap-2.5 rounded-md px-2 py-1 phone:min-h-12"
          >
            <PaletteRow entry={entry} />
          </FinderOption>
        </Fragment>
      ))}
    </FinderPanel>
  );
}

function keyOf(entry: PaletteEntry): string {
  if (entry.kind === "bot") return entry.bot.id;
  if (entry.kind === "group") return entry.group.id;
  return `${entry.hit.kind} ${entry.hit.threadId} ${entry.hit.messageId}`;
}
