import { ChevronRight } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { BotEdge } from "./model/bot-edges";
import { TeamMapEdge } from "./team-map-edge";

const MAX_ROWS = 12;

interface HandoffListProps {
  readonly edges: readonly BotEdge[];
  readonly bots: readonly Bot[];
}

/** Lists which bots work together. Collapsed by default. */
export function HandoffList({ edges, bots }: HandoffListProps) {
  return (
    <details className="group flex-none border-t">
      <summary className="flex min-h-10 list-none items-center gap-1.5 px-4 text-ink-secondary -outline-offset-2 transition-colors hover:text-ink phone:min-h-12">
        <ChevronRight className="size-3.5 transition-transform group-open:rotate-90" />
        {translate("canvas.handoffs")} · {edges.length}
      </summary>
      <div className="max-h-48 max-w-160 overflow-y-auto px-2 pb-2">
        {edges.slice(0, MAX_ROWS).map((edge) => (
          <TeamMapEdge key={`${edge.sourceBotId} ${edge.targetBotId}`} edge={edge} bots={bots} />
        ))}
      </div>
    </details>
  );
}
