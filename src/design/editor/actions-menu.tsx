import { Fragment } from "react";
import { FloatingMenu, MenuItem, MenuSeparator } from "@/ui";
import { useDesignSession, useEditorState } from "../session-context";
import { menuGroups } from "./menu-entries";

/** The context menu of layers, boards and the empty canvas. `openContextMenu` opens it. */
export function DesignActionsMenu() {
  const session = useDesignSession();
  const menu = useEditorState((state) => state.contextMenu);
  if (!menu) return null;
  const close = () => session.editor.set({ contextMenu: null });
  return (
    <FloatingMenu at={menu.at} label="Design actions" width={250} onClose={close}>
      {menuGroups(session, menu.target).map((entries, index) => (
        <Fragment key={entries[0]?.label}>
          {index > 0 && <MenuSeparator />}
          {entries.map(({ label, icon: Icon, shortcut, danger, run }) => (
            <MenuItem
              key={label}
              compact
              icon={<Icon />}
              title={label}
              aria-description={shortcut}
              danger={danger}
              trailing={
                shortcut && (
                  <span aria-hidden="true" className="text-ink-secondary text-xs">
                    {shortcut}
                  </span>
                )
              }
              onClick={() => {
                close();
                run(session);
              }}
            />
          ))}
        </Fragment>
      ))}
    </FloatingMenu>
  );
}
