import { ChevronDown, ChevronUp, X } from "lucide-react";
import type { KeyboardEvent } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { IconButton, SearchField } from "@/ui";
import { classNames } from "@/ui/class-names";

export interface RoomSearchBarProps {
  readonly roomName: string;
  readonly query: string;
  /** The current hit's index; -1 without hits. */
  readonly index: number;
  readonly count: number;
  /** Whether the room has older messages that are not loaded, and so not searched. */
  readonly hasOlder: boolean;
  /** Whether any loaded message has thread replies. The search does not cover them, and says so. */
  readonly hasReplies: boolean;
  readonly onQuery: (query: string) => void;
  readonly onStep: (direction: 1 | -1) => void;
  readonly onClose: () => void;
}

/** Searches the loaded messages of a room. */
export function RoomSearchBar({ roomName, query, index, count, hasOlder, hasReplies, ...on }: RoomSearchBarProps) {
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
  const none = hasReplies ? "rooms.searchNoneOutsideThreads" : "rooms.searchNone";
  const position = count > 0 ? translate("rooms.searchCount", { current: index + 1, total }) : undefined;
  return (
    // biome-ignore lint/a11y/useSemanticElements: not every browser supports <search>
    <div
      role="search"
      className={classNames(
        "flex flex-none items-center gap-x-1 border-b py-1.5 pr-2.5 pl-4",
        !position && "phone:flex-wrap",
      )}
      onKeyDown={handleKeyDown}
    >
      <div className="min-w-32 max-w-72 flex-1 phone:min-w-0 [&_::-webkit-search-cancel-button]:hidden">
        <SearchField
          autoFocus
          label={translate("rooms.search")}
          placeholder={translate("rooms.searchPlaceholder", { name: roomName })}
          title={translate("rooms.searchLoaded")}
          value={query}
          onChange={({ target }) => onQuery(target.value)}
        />
      </div>
      {/* On the phone, the long texts get a line of their own. */}
      <span
        role="status"
        className={classNames(
          "me-auto px-2 text-ink-secondary text-sm",
          position ? "flex-none" : "phone:order-last phone:basis-full",
        )}
      >
        {query.trim() && (position ?? translate(hasOlder ? "rooms.searchNoneLoaded" : none))}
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
