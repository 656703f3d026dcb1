import { Fingerprint, Pencil, Trash2, Users } from "lucide-react";
import { useState } from "react";
import { copyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useAppStore, useDispatch } from "@/store";
import { FloatingMenu, MenuItem, NameEditor } from "@/ui";
import { closeMenuBefore, type OpenMenu } from "@/ui/use-row-menu";
import { useSidebar } from "../sidebar-context";

export interface GroupMenuProps extends OpenMenu {
  readonly groupId: string;
}

/** A read-only group cannot be renamed or moved. */
export function GroupMenu({ groupId, at, opener, onClose }: GroupMenuProps) {
  const dispatch = useDispatch();
  const { open } = useSidebar();
  const isReadOnly = useCloudRoomsEnabled();
  const group = useAppStore(({ groups }) => groups.find(({ id }) => id === groupId));
  const [isRenaming, setRenaming] = useState(false);
  if (!group) return null;
  const { name, threadId, dm: isBotChat } = group;
  const choose = closeMenuBefore(onClose);
  return (
    <FloatingMenu
      at={at}
      opener={opener}
      data-room-menu
      label={translate("sidebar.bot.actions", { name })}
      width={248}
      onClose={onClose}
    >
      {isRenaming && (
        <div className="p-1">
          <NameEditor
            value={name}
            labels={{
              field: translate("sidebar.room.renameAria", { name }),
              save: translate(isBotChat ? "sidebar.room.saveChatName" : "sidebar.room.saveChannelName"),
              cancel: translate(isBotChat ? "sidebar.room.cancelChatRename" : "sidebar.room.cancelChannelRename"),
            }}
            className="w-full"
            onFinish={(changed) => {
              onClose();
              if (changed !== undefined) dispatch({ type: "patchGroup", groupId, patch: { name: changed } });
            }}
          />
        </div>
      )}
      {!isReadOnly && !isRenaming && (
        <MenuItem
          compact
          icon={<Pencil />}
          title={translate(isBotChat ? "sidebar.room.renameChat" : "sidebar.room.renameChannel")}
          onClick={() => setRenaming(true)}
        />
      )}
      {!isReadOnly && !isBotChat && (
        <MenuItem
          compact
          icon={<Users />}
          title={translate("sidebar.section.moveToContext")}
          onClick={choose(() => open({ kind: "group-team", groupId, at }))}
        />
      )}
      <MenuItem
        compact
        icon={<Fingerprint />}
        title={translate("sidebar.copyConversationId")}
        onClick={choose(() => copyText(threadId))}
      />
      <MenuItem
        compact
        danger
        icon={<Trash2 />}
        title={translate(isBotChat ? "sidebar.room.deleteChat" : "sidebar.room.deleteChannel")}
        onClick={choose(() => open({ kind: "delete-group", groupId }))}
      />
    </FloatingMenu>
  );
}
