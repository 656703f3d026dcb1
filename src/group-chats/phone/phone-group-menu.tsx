import { Ellipsis, FileDown, Search, Trash2 } from "lucide-react";
import { useState } from "react";
import { ShareMenu } from "@/chat";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Group } from "@/lib/records/group";
import { useDispatch } from "@/store";
import { BottomSheet, Button, IconButton, ListRow } from "@/ui";

export interface PhoneGroupMenuProps {
  readonly group: Group;
  readonly onFind: () => void;
}

/** The phone layout's "More" menu of a group chat: find, export and delete. */
export function PhoneGroupMenu({ group, onFind }: PhoneGroupMenuProps) {
  const { id: groupId, threadId, name, messages = [], hasMore } = group;
  const dispatch = useDispatch();
  const [open, setOpen] = useState<"menu" | "delete">();
  const close = () => setOpen(undefined);
  function remove() {
    haptic("medium");
    dispatch({ type: "deleteGroup", groupId });
    close();
    phoneNav.openHome();
  }
  return (
    <>
      <IconButton
        data-testid="phone-group-menu"
        icon={<Ellipsis />}
        label={translate("phone.more")}
        aria-haspopup="dialog"
        aria-expanded={open !== undefined}
        onClick={() => setOpen("menu")}
      />
      <BottomSheet open={open === "menu"} title={name} onClose={close}>
        <ListRow
          icon={<Search />}
          label={translate("chat.find")}
          onClick={() => {
            close();
            onFind();
          }}
        />
        <ListRow icon={<FileDown />} label={translate("phone.export")}>
          <ShareMenu partialThreadId={hasMore ? threadId : undefined} title={name} messages={messages} isGroup />
        </ListRow>
        {!isRemoteClient() && (
          <>
            <hr className="mx-3 my-1 border-hairline" />
            <ListRow
              icon={<Trash2 className="text-danger" />}
              label={
                <span data-testid="phone-delete-room" className="text-danger">
                  {translate("sidebar.room.deleteChannel")}
                </span>
              }
              onClick={() => setOpen("delete")}
            />
          </>
        )}
      </BottomSheet>
      <BottomSheet open={open === "delete"} onClose={close}>
        <div data-testid="phone-delete-room-confirm" className="flex flex-col gap-3 px-3 pt-1 pb-3">
          <h2 className="wrap-break-word font-semibold text-xl">{translate("phone.room.deleteRoomTitle", { name })}</h2>
          <p className="text-ink-secondary">{translate("phone.room.deleteRoomBody")}</p>
          <div className="flex justify-end gap-2">
            <Button size="large" onClick={() => setOpen("menu")}>
              {translate("common.cancel")}
            </Button>
            <Button size="large" variant="danger" onClick={remove}>
              {translate("sidebar.room.deleteChannel")}
            </Button>
          </div>
        </div>
      </BottomSheet>
    </>
  );
}
