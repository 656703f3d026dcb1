import { ChevronDown, ChevronUp, X } from "lucide-react";
import type { KeyboardEvent } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { IconButton, SearchField } from "@/ui";

export interface RoomSearchBarProps {
  readonly roomName: string;
  readonly query: string;
  /** The current hit's index; -1 without hits. */
  readonly index: number;
  readonly count: number;
  /** Whether the room has older messages that are not loaded, and so not searched. */
  readonly hasOlder: boolean;
  readonly onQuery: (query: string) => void;
  readonly onStep: (direction: 1 | -1) => void;
  readonly onClose: () => void;
}

/** Searches the loaded messages of a room. */
export function RoomSearchBar({ roomName, query, index, count, hasOlder, ...on }: RoomSearchBarProps) {
  const { onQuery, onStep, onClose } = on;
  function handleKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent)) return;
    if (event.key === "Escape") onClose();
    else if (event.target instanceof HTMLInputElement && event.key === "Enter") onStep(event.shiftKey ? 1 : -1);
    else if (event.key === "ArrowUp") onStep(-1);
    else if (event.key === "ArrowDown") onStep(1);
    else return;
    event.preventDefault();
  }
  const total = `${count}${hasOlder ? "+" : ""}`;
  const position = count > 0 ? translate("rooms.searchCount", { current: index + 1, total }) : undefined;
  return (
    // biome-ignore lint/a11y/useSemanticElements: not every browser supports <search>
    <div
      role="search"
      className="flex flex-none items-center gap-1 border-b py-1.5 pr-2.5 pl-4"
      onKeyDown={handleKeyDown}
    >
      <div className="min-w-0 max-w-72 flex-1 [&_::-webkit-search-cancel-button]:hidden">
        <SearchField
          autoFocus
          label={translate("rooms.search")}
          placeholder={translate("rooms.searchPlaceholder", { name: roomName })}
          title={translate("rooms.searchLoaded")}
          value={query}
          onChange={({ target }) => onQuery(target.value)}
        />
      </div>
      <span role="status" className="me-auto flex-none px-2 text-ink-secondary text-sm">
        {query.trim() && (position ?? translate(hasOlder ? "rooms.searchNoneLoaded" : "rooms.searchNone"))}
      </span>
      <IconButton
        icon={<ChevronUp />}
        label={translate("rooms.searchOlder")}
        disabled={count === 0}
        onClick={() => onStep(-1)}
      />
      <IconButton
        icon={<ChevronDown />}
        label={translate("rooms.searchNewer")}
        disabled={count === 0}
        onClick={() => onStep(1)}
      />
      <IconButton icon={<X />} label={translate("rooms.searchClose")} onClick={onClose} />
    </div>
  );
}
