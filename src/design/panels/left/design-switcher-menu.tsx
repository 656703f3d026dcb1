import { ArrowLeftRight, Check, ChevronsUpDown, Copy, Folder, FolderOpen } from "lucide-react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { MenuItem, MenuSeparator, PopoverMenu, useCopy, usePopover } from "@/ui";
import { revealFolder } from "../../actions/editor";
import { useDesignSession } from "../../session-context";
import { ProjectSwitcher } from "./project-switcher";

const COPIED_MS = 1_500;
const HOME_FOLDER = /^(?:[A-Za-z]:\/[Uu][Ss][Ee][Rr][Ss]|\/Users|\/home)\/[^/]+/;

/** The menu to open another design folder and to select the bot whose connections the design agents use. */
export function DesignSwitcherMenu({ onSwitchDesign }: { readonly onSwitchDesign: () => void }) {
  const session = useDesignSession();
  const { folder } = session;
  const menu = usePopover();
  const { isCopied, copy } = useCopy(COPIED_MS);
  return (
    <div className="flex-none border-t p-2">
      <button
        type="button"
        title={folder}
        className="flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-start transition-colors hover:bg-raised aria-expanded:bg-raised"
        {...menu.trigger}
      >
        <Folder className="text-ink-secondary" />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{baseName(folder)}</span>
          <span className="block truncate text-ink-secondary text-xs">
            {folder.replaceAll("\\", "/").replace(HOME_FOLDER, "~")}
          </span>
        </span>
        <ChevronsUpDown className="size-3 text-ink-tertiary" />
      </button>
      <PopoverMenu label="Design" side="top" width="anchor" {...menu.popover}>
        <MenuItem
          compact
          icon={<FolderOpen />}
          title="Show in folder"
          onClick={() => {
            menu.close();
            revealFolder(session);
          }}
        />
        <MenuItem
          compact
          icon={isCopied ? <Check /> : <Copy />}
          title={isCopied ? "Copied" : "Copy folder path"}
          onClick={() => copy(folder)}
        />
        <MenuSeparator />
        <MenuItem
          compact
          icon={<ArrowLeftRight />}
          title="Open another design…"
          detail="Recent designs, or a folder"
          onClick={onSwitchDesign}
        />
      </PopoverMenu>
      <ProjectSwitcher />
    </div>
  );
}
