import { X } from "lucide-react";
import { type KeyboardEvent, useId, useRef, useState } from "react";
import { StoreBanners } from "@/chat";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { isImeComposing } from "@/lib/keyboard/composition";
import { useLayoutClass } from "@/lib/layout/layout-class";
import { useContentArea } from "@/lib/layout/use-content-area";
import { hasOpenLayer } from "@/lib/overlays/layers";
import type { Bot } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { IconButton, SearchField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Hint } from "../section-parts";
import { AccordionItem } from "./accordion-item";
import { BOT_SETTINGS_SECTIONS, matchesSettingsSearch } from "./sections";
import { usePanelFocus } from "./use-panel-focus";
import { useSectionContents } from "./use-section-contents";

/** The side panel in which the user configures one bot. Key it by bot. */
export function BotSettingsPanel({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const chrome = useWindowChrome();
  const layout = useLayoutClass();
  const area = useContentArea();
  const titleId = useId();
  const panel = useRef<HTMLDivElement>(null);
  usePanelFocus(panel);

  const openId = useAppStore((state) => (state.botSettingsExpandAccordion ? state.botSettingsSection : undefined));
  const [search, setSearch] = useState("");
  if (openId && search) setSearch("");
  const query = search.trim().toLowerCase();
  const contents = useSectionContents(bot, openId);
  const sections = BOT_SETTINGS_SECTIONS.filter(({ id }) => id in contents);
  const matches = sections.filter((section) => matchesSettingsSearch(section, query));

  const close = () => dispatch({ type: "toggleSettings", open: false });
  const expand = (section?: string) => dispatch({ type: "toggleSettings", open: true, section });

  function handleKeyDown(event: KeyboardEvent) {
    if (!isUnhandledEscape(event) || hasOpenLayer()) return;
    event.preventDefault();
    close();
  }
  function handleSearchKeyDown(event: KeyboardEvent) {
    if (!isUnhandledEscape(event) || !search) return;
    event.preventDefault();
    setSearch("");
  }

  const coversThread = layout !== "zoravar";
  return (
    <div
      ref={panel}
      role="dialog"
      tabIndex={-1}
      aria-labelledby={titleId}
      data-bot-settings
      data-covers-main={coversThread || undefined}
      className={classNames(
        "flex flex-none flex-col bg-panel outline-none",
        coversThread ? "fixed inset-y-0 right-0 z-30" : "w-[min(26.25rem,42vw)] border-l",
      )}
      style={coversThread ? { left: layout === "phone" ? 0 : area.left } : undefined}
      onKeyDown={handleKeyDown}
    >
      <header className={classNames("flex-none border-b", chrome.padClass)} style={chrome.dragStyle}>
        <div className="flex h-13.25 items-center gap-2 pr-2.5 pl-4">
          <h2 id={titleId} className="min-w-0 flex-1 truncate font-semibold">
            {bot.name}
          </h2>
          <IconButton icon={<X />} label="Close settings" style={chrome.noDragStyle} onClick={close} />
        </div>
      </header>
      {/* The store reports refused saves above the thread, which is out of sight then. */}
      {coversThread && <StoreBanners />}
      <SearchField
        label="Search settings"
        placeholder="Search"
        className="mx-3 mt-3 mb-2 flex-none"
        value={search}
        onKeyDown={handleSearchKeyDown}
        onChange={({ target }) => {
          expand();
          setSearch(target.value);
        }}
      />
      <div className="relative min-h-0 flex-1 overflow-y-auto px-3 pt-1 pb-[max(env(safe-area-inset-bottom),0.75rem)]">
        <div role="status">
          {matches.length === 0 && <Hint className="p-2.5">Nothing matches “{search.trim()}”</Hint>}
        </div>
        {sections.map((section) => (
          <AccordionItem
            key={section.id}
            section={section}
            hidden={!matches.includes(section)}
            isOpen={section.id === openId}
            keepsContent={section.id === "memory"}
            onToggle={() => expand(section.id === openId ? undefined : section.id)}
          >
            {contents[section.id]}
          </AccordionItem>
        ))}
      </div>
    </div>
  );
}

function isUnhandledEscape({ key, defaultPrevented, nativeEvent }: KeyboardEvent): boolean {
  return key === "Escape" && !defaultPrevented && !isImeComposing(nativeEvent);
}
