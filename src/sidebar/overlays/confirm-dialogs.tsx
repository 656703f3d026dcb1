import { Archive, Trash2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { reportOutcome } from "@/lib/notices/notices";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useAppStore, useStore } from "@/store";
import { ModalShell } from "@/ui";
import { archiveBot, archiveTeamSection, teamMembers } from "../archive/archive-bots";
import { confirmBotAction } from "../bots/confirm-bot-action";

interface ConfirmProps {
  readonly onClose: () => void;
}

/** Confirms archiving or deleting a bot. */
export function ConfirmBotDialog({
  botId,
  action,
  onClose,
}: ConfirmProps & { readonly botId: string; readonly action: "archive" | "delete" }) {
  const store = useStore();
  const name = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.name);
  if (name === undefined) return null;
  const Icon = action === "archive" ? Archive : Trash2;
  return (
    <ModalShell
      open
      {...confirmBotAction(action, name)}
      icon={<Icon className="size-5" />}
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        if (action === "archive") reportOutcome(archiveBot(store, botId));
        else store.dispatch({ type: "deleteBot", botId });
      }}
    />
  );
}

/** Confirms archiving a team's bots and deleting its group chats. */
export function ConfirmArchiveTeamDialog({ team, onClose }: ConfirmProps & { readonly team: string }) {
  const store = useStore();
  const { bots, groups } = useAppStore((state) => {
    const members = teamMembers(state, team);
    return { bots: members.bots.length, groups: members.groups.length };
  });
  return (
    <ModalShell
      open
      title={translate("sidebar.section.archiveTitle", { name: team })}
      body={translate("sidebar.section.archiveBody", { bots, groups })}
      confirmLabel={translate("sidebar.section.archiveConfirm")}
      icon={<Archive className="size-5" />}
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        reportOutcome(archiveTeamSection(store, team));
      }}
    />
  );
}

export function ConfirmDeleteGroupDialog({ groupId, onClose }: ConfirmProps & { readonly groupId: string }) {
  const { dispatch } = useStore();
  const isReadOnly = useCloudRoomsEnabled();
  const name = useAppStore(({ groups }) => groups.find(({ id }) => id === groupId)?.name);
  if (name === undefined) return null;
  return (
    <ModalShell
      open
      title={translate(isReadOnly ? "rooms.deleteOlderTitle" : "phone.room.deleteRoomTitle", { name })}
      body={translate(isReadOnly ? "rooms.deleteOlderBody" : "phone.room.deleteRoomBody")}
      confirmLabel={translate("sidebar.room.deleteChannel")}
      icon={<Trash2 className="size-5" />}
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        dispatch({ type: "deleteGroup", groupId });
      }}
    />
  );
}
