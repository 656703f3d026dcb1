import type { KeyboardEvent } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { SearchField } from "@/ui";
import type { SettingsSection } from "./sections";

interface SectionNavProps {
  /** The sections that match the search. */
  readonly sections: readonly SettingsSection[];
  readonly current: SettingsSection | undefined;
  readonly search: string;
  readonly onSearch: (text: string) => void;
  readonly onOpen: (section: SettingsSection) => void;
}

/** The dialog's side list. The phone layout hides it below 640 px, where it shows the sections as a step of its own. */
export function SectionNav({ sections, current, search, onSearch, onOpen }: SectionNavProps) {
  function clearOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape" || search === "" || isImeComposing(event.nativeEvent)) return;
    event.preventDefault(); // keeps the dialog open
    onSearch("");
  }
  return (
    <nav
      aria-label={translate("settings.title")}
      className="w-47.5 flex-none overflow-y-auto border-r bg-panel px-2 py-3.5 phone:max-sm:hidden"
    >
      <p className="px-2.5 pt-0.5 pb-3 font-semibold text-xl">{translate("settings.title")}</p>
      <SearchField
        className="mb-2"
        label={translate("settings.searchAria")}
        placeholder={translate("settings.search")}
        value={search}
        onChange={({ target }) => onSearch(target.value)}
        onKeyDown={clearOnEscape}
      />
      {sections.length === 0 && (
        <p role="status" className="wrap-anywhere px-2.5 py-1.5 text-ink-secondary text-sm">
          {translate("settings.noMatch", { query: search.trim() })}
        </p>
      )}
      {sections.map((section) => (
        <button
          key={section.id}
          type="button"
          aria-current={section === current ? "page" : undefined}
          className="flex h-button w-full items-center gap-2.25 rounded-md px-2.5 text-ink-secondary -outline-offset-2 transition-colors hover:bg-raised aria-[current]:bg-raised aria-[current]:font-medium aria-[current]:text-ink"
          onClick={() => onOpen(section)}
        >
          <section.icon className="flex-none" />
          <span className="truncate">{translate(section.labelKey)}</span>
        </button>
      ))}
    </nav>
  );
}
