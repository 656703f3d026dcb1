import { GripVertical } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { foldText } from "@/lib/text/fold-text";
import { BotAvatar } from "@/mascot";
import { SearchField } from "@/ui";
import { BOT_DRAG_TYPE } from "./drag-data";
import { MonthPicker } from "./month-picker";

export interface BotScheduleDockProps {
  readonly bots: readonly Bot[];
  readonly anchor: number;
  readonly onSelectDate: (day: number) => void;
  /** Called when the user chooses a bot by clicking instead of dragging it. */
  readonly onChooseBot: (bot: Bot) => void;
}

/** The panel beside the calendar: a month picker, and the bots to drag onto a time slot. */
export function BotScheduleDock({ bots, anchor, onSelectDate, onChooseBot }: BotScheduleDockProps) {
  const [search, setSearch] = useState("");
  const query = foldText(search.trim());
  const shown = bots.filter(({ name, title, description }) =>
    foldText([name, title, description].join(" ")).includes(query),
  );
  return (
    <aside
      aria-label={translate("routines.dock")}
      className="hidden w-80 flex-none flex-col border-r bg-panel px-4 pt-4 lg:flex"
    >
      <MonthPicker anchor={anchor} onSelect={onSelectDate} />
      <h2 className="mt-5 mb-2 flex items-baseline gap-2 px-2 font-semibold">
        {translate("routines.dock.bots")}{" "}
        <span className="font-mono font-normal text-ink-secondary text-xs">{bots.length}</span>
      </h2>
      <SearchField
        label={translate("routines.dock.search")}
        placeholder={translate("routines.dock.search")}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {shown.length === 0 && (
        <p className="px-2 py-3 text-ink-secondary">
          {translate(bots.length === 0 ? "routines.dock.noBots" : "routines.dock.noMatch")}
        </p>
      )}
      <ul aria-label={translate("routines.dock.available")} className="-mx-2 mt-2 min-h-0 flex-1 overflow-y-auto px-2">
        {shown.map((bot) => (
          <li key={bot.id}>
            <BotRow bot={bot} onChoose={() => onChooseBot(bot)} />
          </li>
        ))}
      </ul>
      <p className="border-t px-2 py-3 text-ink-secondary text-sm">{translate("routines.dock.hint")}</p>
    </aside>
  );
}

function BotRow({ bot, onChoose }: { readonly bot: Bot; readonly onChoose: () => void }) {
  const label = translate("routines.dock.dragBot", { name: bot.name });
  return (
    <button
      type="button"
      draggable
      aria-description={translate("routines.dock.keyHint")}
      title={label}
      className="group/row flex h-11 w-full cursor-grab items-center gap-2 rounded-md pr-2 pl-1 text-start transition-colors hover:bg-raised active:cursor-grabbing"
      onClick={onChoose}
      onDragStart={({ dataTransfer }) => {
        dataTransfer.effectAllowed = "copy";
        dataTransfer.setData(BOT_DRAG_TYPE, bot.id);
        dataTransfer.setData("text/plain", bot.id);
      }}
    >
      <span className="sr-only">{label}</span>
      <GripVertical className="size-3.5 text-ink-tertiary" />
      <BotAvatar bot={bot} size={27} animated={false} label="" />
      <span aria-hidden="true" className="min-w-0 flex-1">
        <span className="block truncate font-medium">{bot.name}</span>
        <span className="block truncate text-ink-secondary text-xs">{bot.title || "BotAgent"}</span>
      </span>
      <span aria-hidden="true" className="text-ink-secondary text-xs opacity-0 group-hover/row:opacity-100">
        {translate("routines.dock.drag")}
      </span>
    </button>
  );
}
