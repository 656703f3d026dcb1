import { useAppStore, useDispatch } from "@/store";
import { ShortcutsDialog } from "./shortcuts-dialog";

/** The list of shortcuts, while it is open. */
export function Shortcuts() {
  const isOpen = useAppStore(({ shortcutsOpen }) => shortcutsOpen);
  const dispatch = useDispatch();
  return isOpen && <ShortcutsDialog onClose={() => dispatch({ type: "toggleShortcuts", open: false })} />;
}
