import { CalendarCheck, Plus, Settings, Zap } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { standingResponsibilities } from "@/lib/soul/standing-responsibilities";
import { PRESENCE_DOT_CLASSES, presenceLabel, presenceOf } from "@/lib/threads/presence";
import { shownMessages } from "@/lib/threads/shown-messages";
import { BotAvatar } from "@/mascot";
import { useDispatch } from "@/store";
import { MenuItem, Popover } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { PopoverProps } from "@/ui/popover";
import { useKick } from "./use-kick";

const SHOWN_RESPONSIBILITIES = 4;

interface BotProfileSheetProps {
  /** The bot with its current thread's fields applied (see `taskView`). */
  readonly bot: Bot;
  readonly popover: Pick<PopoverProps, "id" | "open" | "anchor" | "onClose">;
}

export function BotProfileSheet({ bot, popover }: BotProfileSheetProps) {
  const { name, description, busy, modelSelection } = bot;
  const dispatch = useDispatch();
  const kick = useKick(bot);
  const waiting = bot.activity === "waiting-on-you";
  const presence = presenceOf({ waiting, working: busy, messages: shownMessages(bot) });
  const responsibilities = [...new Set(standingResponsibilities(bot.soul))].slice(0, SHOWN_RESPONSIBILITIES);
  const closeAndRun = (action: () => void) => () => {
    popover.onClose();
    action();
  };
  return (
    <Popover label={translate("botProfile.aria", { name })} width={320} className="p-0!" {...popover}>
      <div className="flex items-center gap-3 p-4">
        <BotAvatar bot={bot} size={72} label="" state={waiting ? "listening" : busy ? "working" : "happy"} />
        <div className="grid min-w-0 flex-1 grid-cols-1 gap-0.5">
          <h2 className="truncate font-semibold text-xl">{name}</h2>
          {description && <p className="line-clamp-2 text-ink-secondary text-sm">{description}</p>}
          <p className="mt-1 truncate text-ink-secondary text-sm">
            <span className={classNames("mr-1.5 inline-block size-2 rounded-full", PRESENCE_DOT_CLASSES[presence])} />
            {presenceLabel(presence)}
            {modelSelection.model && " · "}
            <span className="fact">{modelSelection.model}</span>
          </p>
        </div>
      </div>
      {responsibilities.length > 0 && (
        <div className="border-t px-4 py-3">
          <h3 className="mb-1 font-medium text-ink-secondary text-xs">{translate("botProfile.looksAfter")}</h3>
          <ul>
            {responsibilities.map((item) => (
              <li key={item} className="truncate">{`• ${item}`}</li>
            ))}
          </ul>
        </div>
      )}
      <div className="border-t p-1">
        <MenuItem
          role="button"
          icon={<Plus />}
          title={translate("botProfile.newThread")}
          onClick={closeAndRun(() => dispatch({ type: "newTask", botId: bot.id }))}
        />
        <MenuItem
          role="button"
          icon={<CalendarCheck />}
          title={translate("botProfile.responsibilities")}
          detail={translate("botProfile.responsibilitiesDetail")}
          onClick={closeAndRun(() => dispatch({ type: "showResponsibilities" }))}
        />
        <MenuItem
          role="button"
          icon={<Zap />}
          title={translate("botProfile.kick")}
          detail={translate("botProfile.kickDetail")}
          onClick={closeAndRun(kick)}
        />
        <MenuItem
          role="button"
          icon={<Settings />}
          title={translate("botProfile.allSettings")}
          onClick={closeAndRun(() => dispatch({ type: "toggleSettings", open: true }))}
        />
      </div>
    </Popover>
  );
}
