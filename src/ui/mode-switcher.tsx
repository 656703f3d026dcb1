import { Bot, ChevronDown, Code, PenTool } from "lucide-react";
import type { CSSProperties, ReactNode } from "react";
import { APP_MODE_LABELS, type AppMode, availableAppModes, setAppMode } from "@/lib/app-mode/app-mode";
import { codeNews } from "@/lib/app-mode/code-news";
import { currentLanguage, translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import { BrandMark } from "./brand-mark";
import { classNames } from "./class-names";
import { PopoverMenu } from "./menu";
import { MenuItem } from "./menu-item";
import { usePopover } from "./popover";

const ICONS: Readonly<Record<AppMode, ReactNode>> = { orvane: <Bot />, code: <Code />, design: <PenTool /> };

export interface ModeSwitcherProps {
  readonly mode: AppMode;
  readonly showName?: boolean;
  readonly style?: CSSProperties;
}

/** The brand mark as a menu button that switches between the modes which this window offers. */
export function ModeSwitcher({ mode, showName = true, style }: ModeSwitcherProps) {
  const menu = usePopover();
  const { waiting, isUnseen } = useObservable(codeNews);
  const news =
    waiting > 0 ? translate("window.mode.codeWaits") : isUnseen ? translate("window.mode.codeNews") : undefined;
  const offered = availableAppModes();
  // Use British English, because `Intl` adds a comma before the last "and" in American English.
  const list = new Intl.ListFormat(currentLanguage() === "en" ? "en-GB" : currentLanguage());
  const label = translate("window.mode.switch", { names: list.format(offered.map((each) => APP_MODE_LABELS[each])) });

  function choose(chosen: AppMode) {
    menu.close();
    if (chosen !== mode) setAppMode(chosen);
  }

  return (
    <>
      <button
        type="button"
        aria-label={[APP_MODE_LABELS[mode], label, news].filter(Boolean).join(". ")}
        title={news}
        style={style}
        className={classNames(
          "flex h-control min-w-0 items-center rounded-md transition-colors hover:bg-raised aria-expanded:bg-raised",
          showName ? "gap-1 px-1.5" : "px-0.5",
        )}
        {...menu.trigger}
      >
        <BrandMark className="size-5 flex-none" />
        {showName && <span className="truncate pl-1 font-semibold">{APP_MODE_LABELS[mode]}</span>}
        {news && (
          <span
            className={classNames("mx-0.5 size-2 flex-none rounded-full", waiting > 0 ? "bg-waiting" : "bg-accent")}
          />
        )}
        <ChevronDown
          className={classNames("size-3 text-ink-tertiary transition-transform", menu.isOpen && "rotate-180")}
        />
      </button>
      <PopoverMenu label={label} width={280} {...menu.popover}>
        {offered.map((each) => (
          <MenuItem
            key={each}
            role="menuitemradio"
            title={APP_MODE_LABELS[each]}
            selected={each === mode}
            onClick={() => choose(each)}
            icon={ICONS[each]}
            wrap
            detail={translate(`window.mode.${each}`)}
            {...(each === "code" && news && { detail: news })}
          />
        ))}
      </PopoverMenu>
    </>
  );
}
