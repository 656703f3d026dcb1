import type { CloudRoom } from "@shared/rooms/cloud-rooms";
import { roomLeadSessionId } from "@shared/rooms/cloud-rooms";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { roomMemberName } from "../people/member-name";
import type { RoomBot } from "../people/room-bots";

/** Returns the composer's hint about who answers a group chat's messages without mentions. */
export function roomComposerHint(room: Pick<CloudRoom, "responder" | "members">): string {
  if (room.responder?.kind === "everyone") return translate("composer.hint.everyone");
  const leadId = roomLeadSessionId(room);
  const lead = leadId && room.members.find(({ session_id }) => session_id === leadId);
  if (!lead) return translate("composer.hint.mentions");
  return translate("composer.hint.responder", { name: roomMemberName(lead) || translate("composer.hint.lead") });
}

const GREETING_FACES = 3;

export interface RoomIntroProps {
  readonly name: string;
  readonly bots: readonly RoomBot[];
  readonly text: string;
}

/** The introduction above the first message of a room or group chat. */
export function RoomIntro({ name, bots, text }: RoomIntroProps) {
  return (
    <div className="flex flex-col items-center py-8 text-center">
      <div className="flex -space-x-2.5">
        {bots.slice(0, GREETING_FACES).map((bot) => (
          <BotAvatar key={bot.id} bot={bot} size={52} state="happy" calm label="" />
        ))}
      </div>
      <h2 className="wrap-anywhere mt-4 font-semibold text-2xl">{name}</h2>
      <p className="mt-1.5 max-w-120 text-balance text-ink-secondary">{text}</p>
    </div>
  );
}
