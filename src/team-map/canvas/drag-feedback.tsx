import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import type { Point } from "../model/arrangement";
import type { TeamSection } from "../model/team-section";
import type { LaneMarker } from "./team-tile";
import type { BotTarget, CanvasDrag } from "./use-canvas-drags";

export interface DropHint {
  /** Explains what dropping would do. */
  readonly text: string;
  /** The key of the team that the dragged bot or computer would be moved to. */
  readonly newHome?: string;
}

/** The hint for the current drag. `computerTarget` is the key of the team under a dragged computer. */
export function dropHintOf(
  sections: readonly TeamSection[],
  drag: CanvasDrag | undefined,
  computerTarget: string | undefined,
): DropHint | undefined {
  const nameOf = (key: string) => sections.find((section) => section.key === key)?.name ?? key;
  if (computerTarget !== undefined) {
    return { text: translate("canvas.assignComputer", { team: nameOf(computerTarget) }), newHome: computerTarget };
  }
  const target = drag?.kind === "bot" ? drag.target : undefined;
  if (!target) return undefined;
  if (target.kind === "team") {
    const names = { name: target.bot.name, team: nameOf(target.key) };
    return { text: translate("canvas.moveBot", names), newHome: target.key };
  }
  const { bot, section } = target.home;
  return { text: translate("canvas.arrangeBot", { name: bot.name, team: section.name }) };
}

/** The position at which a bot would be inserted in its lane. Undefined if no other bot is in the lane. */
export function laneMarkerOf(target: BotTarget | undefined): LaneMarker | undefined {
  if (target?.kind !== "lane") return undefined;
  const { bot, lane } = target.home;
  const others = lane.filter(({ id }) => id !== bot.id);
  const next = others[target.place];
  const neighbour = next ?? others.at(-1);
  return neighbour && { botId: neighbour.id, isAfter: !next };
}

interface DragPreviewProps {
  readonly bot: Bot;
  /** The pointer, in pixels of the canvas. */
  readonly at: Point;
  readonly hint: string | undefined;
}

export function DragPreview({ bot, at, hint }: DragPreviewProps) {
  return (
    <div
      className="pointer-events-none absolute top-4 left-4 z-20 flex max-w-80 items-center gap-2 rounded-lg bg-card px-2.5 py-2 shadow-md"
      style={{ transform: `translate(${at.x}px, ${at.y}px)` }}
    >
      <BotAvatar bot={bot} size={24} animated={false} label="" />
      <div className="min-w-0">
        <p className="truncate font-medium">{bot.name}</p>
        {hint && <p className="text-ink-secondary text-sm">{hint}</p>}
      </div>
    </div>
  );
}
