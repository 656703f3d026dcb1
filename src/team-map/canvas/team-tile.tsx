import { ArrowRight, Monitor } from "lucide-react";
import { Fragment } from "react";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { Chip, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { TeamComputer } from "../computers/team-computer";
import { type BotOrder, lanesOf } from "../model/arrangement";
import type { TeamSection } from "../model/team-section";
import {
  BOT_TILE_GAP,
  BOT_TILE_HEIGHT,
  BOT_TILE_WIDTH,
  LANE_GAP,
  TEAM_TILE_HEADER,
  TEAM_TILE_INSET,
} from "../model/tiles";
import { TeamMapBotTile } from "./team-map-bot-tile";
import { TeamMenu, type TeamMenuProps } from "./team-menu";
import type { ObservableView } from "./use-canvas-view";

/** Where a bot that is being arranged would land. */
export interface LaneMarker {
  readonly botId: string;
  readonly isAfter: boolean;
}

export interface TeamTileProps {
  readonly section: TeamSection;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly botOrder: BotOrder;
  readonly view: ObservableView;
  readonly isReady: boolean;
  readonly isDragged: boolean;
  /** What dropping the dragged bot or computer here does. */
  readonly dropHint: string | undefined;
  readonly marker: LaneMarker | undefined;
  readonly selectedBotId: string | undefined;
  readonly movingBotId: string | undefined;
  readonly connectedBotIds: ReadonlySet<string>;
  readonly computer: Pick<TeamComputer, "name" | "state"> | undefined;
  readonly onOpenComputers: (() => void) | undefined;
  /** Missing if the team cannot be managed. */
  readonly onManage: TeamMenuProps["onChoose"] | undefined;
}

/** A team on the canvas. The canvas handles dragging, and finds the handle by its `data-arrange-team` attribute. */
export const TeamTile = memo(function TeamTile({ section, computer, onManage, ...tile }: TeamTileProps) {
  const { key, name, chiefs, members } = section;
  const { x, y, width, height, dropHint } = tile;
  return (
    <section
      data-team-key={key}
      aria-label={translate("canvas.teamRegion", { name })}
      className={classNames(
        "absolute rounded-xl bg-panel transition-shadow",
        "data-[computer-dropping=true]:ring-2 data-[computer-dropping=true]:ring-accent-border",
        dropHint === undefined ? "ring-1 ring-hairline" : "ring-2 ring-accent-border",
        tile.isDragged && "z-10 shadow-lg",
      )}
      style={{ left: x, top: y, width, height }}
    >
      {dropHint && (
        <p className="absolute -top-7 left-0 max-w-full truncate rounded-sm bg-accent px-2 py-0.5 text-accent-ink text-sm">
          {dropHint}
        </p>
      )}
      <header
        className="flex items-center gap-1.5"
        style={{ height: TEAM_TILE_HEADER, paddingInline: TEAM_TILE_INSET }}
      >
        <ArrangeHandle section={section} isReady={tile.isReady} />
        {computer && <ComputerChip team={name} computer={computer} onClick={tile.onOpenComputers} />}
        <span className="px-1 text-ink-secondary text-sm tabular-nums">{chiefs.length + members.length}</span>
        {onManage && <TeamMenu section={section} view={tile.view} onChoose={onManage} />}
      </header>
      <Lanes section={section} {...tile} />
    </section>
  );
});

function ArrangeHandle({ section: { key, name }, isReady }: Pick<TeamTileProps, "section" | "isReady">) {
  const hint = translate("canvas.arrangeHint");
  return (
    <h2 className="flex min-w-0 flex-1 font-semibold text-lg">
      <Tooltip text={hint}>
        <button
          type="button"
          data-arrange-team={key}
          aria-label={translate("canvas.arrange", { name })}
          aria-description={hint}
          disabled={!isReady}
          className="-ml-2 min-h-control min-w-0 flex-1 cursor-grab truncate rounded-sm px-2 text-start transition-colors hover:bg-raised active:cursor-grabbing"
        >
          {name}
        </button>
      </Tooltip>
    </h2>
  );
}

interface ComputerChipProps {
  readonly team: string;
  readonly computer: Pick<TeamComputer, "name" | "state">;
  readonly onClick: (() => void) | undefined;
}

function ComputerChip({ team, computer: { name, state }, onClick }: ComputerChipProps) {
  return (
    <Tooltip text={state ? `${name} · ${state}` : name}>
      <Chip
        icon={<Monitor className="size-3.5" />}
        outlined
        aria-label={translate("canvas.teamComputer", { team, name })}
        className="flex-none"
        onClick={onClick}
      >
        <span className="max-w-30 truncate">{name}</span>
      </Chip>
    </Tooltip>
  );
}

type LanesProps = Pick<
  TeamTileProps,
  "section" | "botOrder" | "isReady" | "marker" | "selectedBotId" | "movingBotId" | "connectedBotIds"
>;

function Lanes({ section, botOrder, marker, isReady, ...marked }: LanesProps) {
  const lanes = lanesOf(section, botOrder);
  if (lanes.length === 0) {
    return (
      <p
        className="grid place-items-center rounded-lg border border-control/60 border-dashed p-4 text-center text-ink-secondary text-sm"
        style={{ marginInline: TEAM_TILE_INSET, width: BOT_TILE_WIDTH, height: BOT_TILE_HEIGHT }}
      >
        {translate("canvas.dropHere")}
      </p>
    );
  }
  return (
    <div className="flex" style={{ paddingInline: TEAM_TILE_INSET }}>
      {lanes.map((lane, index) => (
        <Fragment key={lane === lanes[0] ? "first" : "members"}>
          {index > 0 && (
            <span className="grid flex-none place-items-center text-ink-tertiary/60" style={{ width: LANE_GAP }}>
              <ArrowRight />
            </span>
          )}
          <ul className="flex flex-col" style={{ gap: BOT_TILE_GAP }}>
            {lane.map((bot) => (
              <li key={bot.id} className="relative">
                {marker?.botId === bot.id && (
                  <span
                    className={classNames(
                      "absolute inset-x-0 h-0.5 rounded-full bg-accent",
                      marker.isAfter ? "-bottom-2.25" : "-top-2.25",
                    )}
                  />
                )}
                <TeamMapBotTile
                  bot={bot}
                  isSelected={marked.selectedBotId === bot.id}
                  isMoving={marked.movingBotId === bot.id}
                  isConnected={marked.connectedBotIds.has(bot.id)}
                  canArrange={isReady}
                />
              </li>
            ))}
          </ul>
        </Fragment>
      ))}
    </div>
  );
}
