import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import { useAppStore, useDispatch } from "@/store";

const ShortcutsDialog = lazy(async () => ({ default: (await import("./shortcuts-dialog")).ShortcutsDialog }));

/** The list of shortcuts, while it is open. */
export function Shortcuts() {
  const isOpen = useAppStore(({ shortcutsOpen }) => shortcutsOpen);
  const dispatch = useDispatch();
  return (
    isOpen && (
      <Suspense>
        <ShortcutsDialog onClose={() => dispatch({ type: "toggleShortcuts", open: false })} />
      </Suspense>
    )
  );
}
