import {
  type CloudRoomResponder,
  isGroupChatRoom,
  roomAnswerCandidates,
  roomLeadSessionId,
} from "@shared/rooms/cloud-rooms";
import { ChevronsUpDown } from "lucide-react";
import { useKeptEdit } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, MenuItem, MenuSection, PopoverMenu, Switch, TextArea, usePopover } from "@/ui";
import { closeMenuBefore } from "@/ui/use-row-menu";
import { RoomsRequestError } from "../client/request";
import { roomMemberName } from "../people/member-name";
import { patchRoom, roomActionOptions } from "../room-list/room-changes";
import type { RoomControls } from "../view/room-controls";

const INSTRUCTIONS_LENGTH = 4000;

/** Switches between a group chat, in which bots answer in turn, and a plain room. */
export function RoomGroupChatSwitch({ controls }: { readonly controls: RoomControls }) {
  const { room, id, canPost, onChanged } = controls;
  const saving = useAction(roomActionOptions(room.name, "rooms.modeFailed"));
  const isOn = isGroupChatRoom(room);
  const toggleOpen = () =>
    saving.run(async () => {
      await patchRoom(id, { mode: isOn ? "room" : "group" }).catch((failure) => {
        const isForbidden = failure instanceof RoomsRequestError && failure.code === "cannot_prompt_members";
        throw isForbidden ? new Error(translate("rooms.modeForbidden")) : failure;
      });
      await onChanged();
    });
  return (
    <div>
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="font-medium">{translate("rooms.groupChat")}</p>
          <p className="text-ink-secondary text-sm">{translate(isOn ? "rooms.groupChatOn" : "rooms.groupChatOff")}</p>
        </div>
        <Switch
          aria-label={translate("rooms.groupChat")}
          checked={isOn}
          disabled={!canPost}
          busy={saving.isRunning}
          onClick={toggleOpen}
        />
      </div>
      <ErrorLine text={saving.error} />
    </div>
  );
}

/** The settings for who answers a group chat's messages without mentions, and the instructions for all its bots. */
export function RoomAnswerSettings({ controls }: { readonly controls: RoomControls }) {
  const { room, id, canPost, onChanged } = controls;
  const menu = usePopover();
  // With a key, a panel that is opened again shows that its instructions are still being saved.
  const saving = useAction({
    key: `settings of ${room.room_id}`,
    ...roomActionOptions(room.name, "rooms.settingsFailed"),
  });
  const instructions = room.instructions ?? "";
  const edited = useKeptEdit(`instructions of ${room.room_id}`, instructions);
  const isDisabled = !canPost || saving.isRunning;
  const isChanged = canPost && edited.value.trim() !== instructions.trim();

  const candidates = roomAnswerCandidates(room.members).map((member) => ({
    id: member.session_id,
    name: roomMemberName(member) || member.session_id.slice(0, 8),
    botName: member.bot_name,
  }));
  const leadId = roomLeadSessionId(room);
  const leadName = candidates.find((candidate) => candidate.id === leadId)?.name;
  const kind = leadId ? "member" : room.responder?.kind === "everyone" ? "everyone" : "mentions";
  const name = leadName ?? translate("room.responder.leadFallback");
  const changeRoom = (changes: object) =>
    saving.run(async () => {
      await patchRoom(id, changes);
      await onChanged();
    });
  const saveInstructions = () =>
    saving.run(() =>
      edited.save(async (instructionsBefore) => {
        await patchRoom(id, { instructions: edited.value.trim() || null, instructionsBefore });
        await onChanged();
      }),
    );
  function discardInstructions() {
    edited.discard();
    saving.clearError();
  }
  const choose = (responder: CloudRoomResponder) => closeMenuBefore(menu.close)(() => void changeRoom({ responder }));
  return (
    <>
      <div>
        <h3 className="font-medium">{translate("rooms.whoAnswers")}</h3>
        <button
          type="button"
          aria-label={`${translate("room.responder.aria")}: ${choiceLabel(kind, name)}`}
          disabled={isDisabled}
          className="mt-1.5 flex h-button w-full items-center justify-between gap-2 rounded-md border border-control bg-card px-2.5 text-start disabled:opacity-45 phone:h-11"
          {...menu.trigger}
        >
          <span className="truncate">{choiceLabel(kind, name)}</span>
          <ChevronsUpDown className="size-3.5 text-ink-tertiary" />
        </button>
        <PopoverMenu label={translate("room.responder.aria")} width="anchor" {...menu.popover}>
          {candidates.length > 0 && (
            <MenuSection title={translate("room.responder.groupLead")}>
              {candidates.map((candidate) => (
                <MenuItem
                  key={candidate.id}
                  compact
                  role="menuitemradio"
                  title={translate("room.responder.leadOption", { name: candidate.name })}
                  detail={candidate.botName === candidate.name ? undefined : candidate.botName}
                  selected={candidate.id === leadId}
                  onClick={choose({ kind: "member", sessionId: candidate.id })}
                />
              ))}
            </MenuSection>
          )}
          <MenuSection title={translate("room.responder.groupBehavior")}>
            {(["everyone", "mentions"] as const).map((behavior) => (
              <MenuItem
                key={behavior}
                compact
                role="menuitemradio"
                title={choiceLabel(behavior, name)}
                selected={behavior === kind}
                onClick={choose({ kind: behavior })}
              />
            ))}
          </MenuSection>
        </PopoverMenu>
        <p className="mt-1.5 text-ink-secondary text-sm">
          {kind === "member" ? translate("room.responder.lead", { name }) : translate(`room.responder.${kind}`)}
        </p>
      </div>
      <div>
        <h3 className="font-medium">{translate("room.setup.instructions")}</h3>
        <p className="mb-1.5 text-ink-secondary text-sm">{translate("room.setup.instructionsDetail")}</p>
        <TextArea
          rows={4}
          label={translate("room.setup.instructions")}
          placeholder={translate("room.setup.instructionsPlaceholder")}
          maxLength={INSTRUCTIONS_LENGTH}
          disabled={isDisabled}
          value={edited.value}
          onChange={({ target }) => edited.change(target.value)}
        />
        {isChanged && (
          <div className="mt-2 flex justify-end gap-2">
            <Button disabled={saving.isRunning} onClick={discardInstructions}>
              {translate("common.cancel")}
            </Button>
            <Button variant="accent" busy={saving.isRunning} onClick={saveInstructions}>
              {translate("common.save")}
            </Button>
          </div>
        )}
        <ErrorLine text={saving.error} />
      </div>
    </>
  );
}

function choiceLabel(kind: "member" | "everyone" | "mentions", name: string): string {
  if (kind === "member") return translate("room.responder.leadOption", { name });
  return translate(kind === "everyone" ? "room.responder.everyoneOption" : "room.responder.mentionsOption");
}
