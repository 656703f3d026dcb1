import { type KeyboardEvent, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { SearchField } from "@/ui";
import { Hint } from "../section-parts";
import { AccordionItem } from "./accordion-item";
import { isUnhandledEscape, PanelFrame } from "./panel-frame";
import { BOT_SETTINGS_SECTIONS, matchesSettingsSearch } from "./sections";
import { useSectionContents } from "./use-section-contents";

/**
 * The side panel in which the user configures one bot. Use the bot's id as the React key, because the panel's state
 * belongs to one bot.
 */
export function BotSettingsPanel({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const openId = useAppStore((state) => (state.botSettingsExpandAccordion ? state.botSettingsSection : undefined));
  const [search, setSearch] = useState("");
  if (openId && search) setSearch("");
  const query = search.trim().toLowerCase();
  const contents = useSectionContents(bot, openId);
  const sections = BOT_SETTINGS_SECTIONS.filter(({ id }) => id in contents);
  const matches = sections.filter((section) => matchesSettingsSearch(section, query));

  const openSection = (section?: string) => dispatch({ type: "toggleSettings", open: true, section });
  function handleSearchKeyDown(event: KeyboardEvent) {
    if (!isUnhandledEscape(event) || !search) return;
    event.preventDefault();
    setSearch("");
  }
  return (
    <PanelFrame title={bot.name} closeLabel="Close settings">
      <SearchField
        label="Search settings"
        placeholder="Search"
        className="mx-3 mt-3 mb-2 flex-none"
        value={search}
        onKeyDown={handleSearchKeyDown}
        onChange={({ target }) => {
          openSection();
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
            onToggle={() => openSection(section.id === openId ? undefined : section.id)}
          >
            {contents[section.id]}
          </AccordionItem>
        ))}
      </div>
    </PanelFrame>
  );
}
