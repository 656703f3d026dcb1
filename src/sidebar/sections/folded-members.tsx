import { Hourglass, TriangleAlert } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { presenceLabel } from "@/lib/threads/presence";
import { botPresence } from "@/lib/threads/thread-entries";
import { BotAvatar } from "@/mascot";
import { useDerived } from "@/store/use-derived";
import { Badge } from "@/ui";
import { avatarBotOf, botFaceExpression } from "@/ui/bot-face";
import { attentionSummary, sectionAttention } from "./section-attention";
import type { SidebarSection } from "./sidebar-contents";

/** Maximum number of avatars; the rest become a "+N" count. */
const SECTION_AVATAR_LIMIT = 4;

/** Member avatars and status badges in a collapsed section's header. */
export function FoldedMembers({ section }: { readonly section: SidebarSection }) {
  const attention = useDerived((state) => sectionAttention(state, section));
  const memberIds = [...section.chiefIds, ...section.botIds];
  const others = memberIds.length - SECTION_AVATAR_LIMIT;
  const { waiting, unread, working, failed, queued } = attention;
  return (
    <>
      <span aria-hidden="true" className="ml-auto flex flex-none items-center gap-1 pl-1">
        <span className="flex -space-x-1.5">
          {memberIds.slice(0, SECTION_AVATAR_LIMIT).map((id) => (
            <MemberFace key={id} botId={id} />
          ))}
        </span>
        {others > 0 && <span className="fact">+{others}</span>}
        {queued.length > 0 && (
          <span title={[translate("task.queued"), queued.join(", ")].join(" · ")} className="flex items-center gap-0.5">
            <Hourglass className="size-3" />
            <span className="fact">{queued.length}</span>
          </span>
        )}
        {failed > 0 && (
          <span title={presenceLabel("failed")} className="flex">
            <TriangleAlert className="size-3 text-danger" />
          </span>
        )}
        {waiting > 0 && <Badge tone="warning">{waiting}</Badge>}
        {unread > 0 && <Badge>{unread}</Badge>}
        {working > 0 && <i className="size-1.5 animate-breathe rounded-full bg-working" />}
      </span>
      <span className="sr-only">
        {[attentionSummary(attention), queued.length > 0 && `${translate("task.queued")}: ${queued.join(", ")}`]
          .filter(Boolean)
          .join(", ")}
      </span>
    </>
  );
}

/** A small avatar for a collapsed section's header. It has no presence dot; the expression shows the status. */
const MemberFace = memo(function MemberFace({ botId }: { readonly botId: string }) {
  const member = useDerived(({ bots, pendingQueued }) => {
    const bot = bots.find(({ id }) => id === botId);
    return bot && { bot: avatarBotOf(bot), expression: botFaceExpression(bot, botPresence(bot, pendingQueued)) };
  });
  if (!member) return null;
  return <BotAvatar bot={member.bot} size={20} label="" state={member.expression} animated={false} />;
});
