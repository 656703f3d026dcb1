import { Check } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { foldText } from "@/lib/text/fold-text";
import { BotAvatar } from "@/mascot";
import { SearchField } from "@/ui";
import { classNames } from "@/ui/class-names";

/** With more bots than this, the picker has a search field. */
const SEARCHABLE_FROM = 5;

export interface BotPickerProps {
  readonly bots: readonly Bot[];
  readonly selected: readonly string[];
  readonly multiple?: boolean;
  /** Shows the choice without letting the user change it. */
  readonly locked?: boolean;
  readonly onChange: (botIds: readonly string[]) => void;
}

export function BotPicker({ bots, selected, multiple = false, locked = false, onChange }: BotPickerProps) {
  const [search, setSearch] = useState("");
  const query = foldText(search);
  const shown = bots.filter(({ name, title }) => foldText(`${name} ${title}`).includes(query));
  function toggleBot(id: string) {
    if (!multiple) return onChange([id]);
    onChange(selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id]);
  }
  return (
    <div>
      {!locked && bots.length > SEARCHABLE_FROM && (
        <SearchField
          className="mb-2"
          label={translate("routines.event.findBot")}
          placeholder={translate("routines.event.findBot")}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      )}
      <div className="grid max-h-52 grid-cols-1 gap-1 overflow-y-auto p-0.5 sm:grid-cols-2">
        {shown.map((bot) => {
          const isSelected = selected.includes(bot.id);
          return (
            <button
              key={bot.id}
              type="button"
              aria-pressed={isSelected}
              disabled={locked}
              className={classNames(
                "flex min-h-11 items-center gap-2 rounded-md border px-2 text-start transition-colors",
                isSelected ? "border-accent-border bg-accent-tint" : "border-transparent enabled:hover:bg-raised",
              )}
              onClick={() => toggleBot(bot.id)}
            >
              <BotAvatar bot={bot} size={32} state={isSelected ? "happy" : "idle"} animated={false} label="" />
              <span className="min-w-0 flex-1 truncate">{bot.name}</span>
              {isSelected && <Check className="text-accent-text" />}
            </button>
          );
        })}
      </div>
    </div>
  );
}
