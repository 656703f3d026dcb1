import { useId, useState } from "react";
import { isMacPlatform } from "@/lib/keyboard/mac-platform";
import { useSendKey } from "@/lib/keyboard/send-key";
import { filterShortcuts, type Shortcut, shortcutGroups } from "@/lib/keyboard/shortcuts";
import { useBracketKeys } from "@/lib/keyboard/use-bracket-keys";
import { Button, Dialog, KeyCap, SearchField } from "@/ui";

export function ShortcutsDialog({ onClose }: { readonly onClose: () => void }) {
  const [query, setQuery] = useState("");
  const sendKey = useSendKey();
  const groups = filterShortcuts(shortcutGroups(sendKey, isMacPlatform(), useBracketKeys()), query);
  return (
    <Dialog
      title="Keyboard Shortcuts"
      description="Quick commands and navigation"
      closeLabel="Close keyboard shortcuts"
      onClose={onClose}
      footer={
        <>
          <span className="mr-auto flex items-center gap-1 text-ink-secondary text-sm">
            Press <KeyCap>?</KeyCap> when not typing to open
          </span>
          <Button size="large" onClick={onClose}>
            Done
          </Button>
        </>
      }
    >
      <SearchField
        autoFocus
        label="Search shortcuts"
        placeholder="Search shortcuts…"
        value={query}
        onChange={({ target }) => setQuery(target.value)}
      />
      {groups.map(({ category, items }) => (
        <ShortcutList key={category} category={category} items={items} />
      ))}
      {groups.length === 0 && (
        <p role="status" className="py-8 text-center text-ink-secondary">
          No shortcuts found for “{query}”
        </p>
      )}
    </Dialog>
  );
}

function ShortcutList({ category, items }: { readonly category: string; readonly items: readonly Shortcut[] }) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="mt-5">
      <h3 id={titleId} className="text-ink-secondary text-xs">
        {category}
      </h3>
      <ul className="mt-1 divide-y">
        {items.map((item) => (
          <ShortcutRow key={item.id} shortcut={item} />
        ))}
      </ul>
    </section>
  );
}

function ShortcutRow({ shortcut: { description, keys } }: { readonly shortcut: Shortcut }) {
  return (
    <li className="flex min-h-9 items-center gap-4 py-1.5">
      <span className="min-w-0 flex-1">{description}</span>
      <span className="flex flex-none gap-1">
        {keys.map((key) => (
          <KeyCap key={key}>{key}</KeyCap>
        ))}
      </span>
    </li>
  );
}
