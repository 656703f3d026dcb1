import { Hourglass, TriangleAlert } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { presenceLabel } from "@/lib/threads/presence";
import { Badge } from "@/ui";
import { MemberFace } from "../bots/member-face";
import { useDerived } from "../use-derived";
import { attentionSummary, sectionAttention } from "./section-attention";
import type { SidebarSection } from "./sidebar-contents";

/** How many faces there is room for. */
const MOST_FACES = 4;

/** Who is in a folded section, and whether something goes on with them. */
export function FoldedMembers({ section }: { readonly section: SidebarSection }) {
  const attention = useDerived((state) => sectionAttention(state, section));
  const memberIds = [...section.chiefIds, ...section.botIds];
  const others = memberIds.length - MOST_FACES;
  const { waiting, unread, working, failed, queued } = attention;
  return (
    <>
      <span aria-hidden="true" className="ml-auto flex flex-none items-center gap-1 pl-1">
        <span className="flex -space-x-1.5">
          {memberIds.slice(0, MOST_FACES).map((id) => (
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
