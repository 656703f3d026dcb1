import { Archive, Bot, LibraryBig, Plus, Users } from "lucide-react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { shortcutLabel } from "@/lib/keyboard/shortcuts";
import { translate } from "@/lib/language/translate";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { cloudRooms } from "@/rooms";
import { useAppStore, useDispatch } from "@/store";
import { openTeamLibrary } from "@/team-library";
import { IconButton, KeyCap, MenuItem, MenuSeparator, PopoverMenu, usePopover } from "@/ui";
import { closeMenuBefore } from "@/ui/use-row-menu";
import { useSidebar } from "../sidebar-context";

/** The "+" menu: new bot, new room or group chat, recipes, and archived bots. */
export function NewMenu({ opensBeside }: { readonly opensBeside: boolean }) {
  const dispatch = useDispatch();
  const { open } = useSidebar();
  const hasCloudRooms = useCloudRoomsEnabled();
  const menu = usePopover();
  const isCreating = useAppStore((state) => state.botCreationPending);
  const archived = useAppStore(({ bots }) => bots.filter(({ hidden }) => hidden).length);
  const label = translate("sidebar.newOrShare");
  const shortcut = shortcutLabel("new-bot");

  const choose = closeMenuBefore(menu.close);
  return (
    <>
      <IconButton icon={<Plus />} label={label} busy={isCreating} {...menu.trigger} />
      <PopoverMenu
        label={label}
        side={opensBeside ? "right" : "bottom"}
        align={opensBeside ? "start" : "end"}
        width={256}
        {...menu.popover}
      >
        <MenuItem
          compact
          icon={<Bot />}
          title={translate("sidebar.newBot")}
          trailing={shortcut && <KeyCap>{shortcut}</KeyCap>}
          onClick={choose(() => dispatch({ type: "toggleNewBot", open: true }))}
        />
        {hasCloudRooms ? (
          <MenuItem
            compact
            icon={<Users />}
            title={translate("rooms.newRoom")}
            onClick={choose(() => cloudRooms.openDialog({ mode: "create" }))}
          />
        ) : (
          <MenuItem
            compact
            icon={<Users />}
            title={translate("sidebar.newChannel.title")}
            onClick={choose(() => open({ kind: "new-group" }))}
          />
        )}
        {!isRemoteClient() && (
          <MenuItem
            compact
            icon={<LibraryBig />}
            title={translate("sidebar.teamLibrary")}
            onClick={choose(() => openTeamLibrary())}
          />
        )}
        {archived > 0 && (
          <>
            <MenuSeparator />
            <MenuItem
              compact
              icon={<Archive />}
              title={translate("sidebar.archived.title")}
              trailing={<span className="fact text-ink-secondary">{archived}</span>}
              onClick={choose(() => open({ kind: "archived-bots" }))}
            />
          </>
        )}
      </PopoverMenu>
    </>
  );
}
