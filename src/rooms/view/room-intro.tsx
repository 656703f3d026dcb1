import type { CloudRoom } from "@shared/rooms/cloud-rooms";
import { roomLeadSessionId } from "@shared/rooms/cloud-rooms";
import { Hash } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { roomMemberName } from "../people/member-name";
import type { RoomBot } from "../people/room-bots";

/** Says who answers a group chat's plain messages. */
export function roomComposerHint(room: Pick<CloudRoom, "responder" | "members">): string {
  if (room.responder?.kind === "everyone") return translate("composer.hint.everyone");
  const leadId = roomLeadSessionId(room);
  const lead = leadId && room.members.find(({ session_id }) => session_id === leadId);
  if (!lead) return translate("composer.hint.mentions");
  return translate("composer.hint.responder", { name: roomMemberName(lead) || translate("composer.hint.lead") });
}

export interface RoomIntroProps {
  readonly name: string;
  /** The bot in which the room lives, if it is the user's. */
  readonly botName: string | undefined;
}

/** The start of a plain room. */
export function RoomIntro({ name, botName }: RoomIntroProps) {
  return (
    <div className="px-2 pt-10 pb-4">
      <span className="grid size-11 place-items-center rounded-xl bg-raised text-ink-secondary">
        <Hash className="size-5" />
      </span>
      <h2 className="wrap-anywhere mt-3 font-semibold text-2xl">#{name}</h2>
      <p className="mt-1 max-w-160 text-ink-secondary">
        {translate("rooms.intro", { name })} {botName && translate("rooms.introBot", { bot: botName })}
      </p>
    </div>
  );
}

const GREETING_FACES = 3;

export interface RoomEmptyStateProps {
  readonly name: string;
  readonly bots: readonly RoomBot[];
  readonly hint: string;
}

/** The start of a group chat. */
export function RoomEmptyState({ name, bots, hint }: RoomEmptyStateProps) {
  return (
    <div className="flex flex-col items-center py-8 text-center">
      <div className="flex -space-x-2.5">
        {bots.slice(0, GREETING_FACES).map((bot) => (
          <BotAvatar key={bot.id} bot={bot} size={52} state="happy" calm label="" />
        ))}
      </div>
      <h2 className="wrap-anywhere mt-4 font-semibold text-2xl">{name}</h2>
      <p className="mt-1.5 max-w-100 text-ink-secondary">{hint}</p>
    </div>
  );
}
