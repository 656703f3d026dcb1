import { CalendarClock, Globe, Monitor, Radio, Smartphone, SquareTerminal } from "lucide-react";
import type { ReactNode } from "react";
import { PANEL_VIEWS, type PanelView } from "@/lib/computer/panel-view";
import { computerSurface, isComputerPlace } from "@/lib/computer/place";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import type { Bot } from "@/lib/records/bot";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";

const ICONS: Readonly<Record<PanelView, ReactNode>> = {
  live: <Radio />,
  computer: <Monitor />,
  android: <Smartphone />,
  browser: <Globe />,
  terminal: <SquareTerminal />,
  routines: <CalendarClock />,
};

const BUSY_DOT = "size-1.5 animate-breathe rounded-full bg-working";

interface PanelTabsProps {
  readonly bot: Bot;
  readonly view: PanelView;
  readonly hasAndroid: boolean;
  readonly hasTerminal: boolean;
  readonly onChoose: (view: PanelView) => void;
}

export function PanelTabs({ bot, view, hasAndroid, hasTerminal, onChoose }: PanelTabsProps) {
  const isPhone = useIsPhoneLayout();
  // On the desktop, the Browser tab is opened from elsewhere and shows only while it is selected.
  // The phone has no Live tab.
  const isShown: Readonly<Partial<Record<PanelView, boolean>>> = {
    live: !isPhone,
    browser: isPhone || view === "browser",
    android: hasAndroid,
    terminal: hasTerminal,
  };
  const tabs = PANEL_VIEWS.filter((tab) => isShown[tab] ?? true);
  const inUse = viewInUse(bot);
  return (
    // biome-ignore lint/a11y/useSemanticElements: these are toggle buttons, not form fields, so <fieldset> does not fit
    <div
      role="group"
      aria-label="Bot panel view"
      data-tour="computer-tabs"
      className="flex min-w-0 gap-0.5 overflow-x-auto p-1 [scrollbar-width:none]"
    >
      {tabs.map((tab) => {
        const label = translate(`computer.tab.${tab}`);
        return (
          <Button
            key={tab}
            variant={tab === view ? "raised" : "plain"}
            icon={ICONS[tab]}
            title={label}
            aria-pressed={tab === view}
            data-tour={tab === "browser" ? "computer-browser" : undefined}
            className="relative"
            onClick={() => onChoose(tab)}
          >
            <span className={classNames(tab !== view && "@max-[30rem]:sr-only")}>{label}</span>
            {tab === "live" && bot.busy && <span className={BUSY_DOT} />}
            {tab === inUse && <span role="img" aria-label={translate("place.live")} className={BUSY_DOT} />}
          </Button>
        );
      })}
    </div>
  );
}

/** The tab that shows where the bot is working right now. */
function viewInUse(bot: Bot): PanelView | undefined {
  if (!bot.busy) return undefined;
  const place = computerSurface(
    bot,
    bot.tasks.find(({ threadId }) => threadId === bot.threadId),
  );
  if (place === "browser") return "browser";
  return isComputerPlace(place) ? "computer" : undefined;
}
