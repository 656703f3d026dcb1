import { reasonOf } from "@shared/errors/reason";
import { type FocusEvent, type KeyboardEvent, type PointerEvent, useMemo, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Observable } from "@/lib/observable/observable";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";
import { classNames } from "@/ui/class-names";
import type { TeamComputer } from "../computers/team-computer";
import { arrangedIds, type BotHome, homeOfBot, lanesOf, type Point } from "../model/arrangement";
import { INITIAL_VIEW } from "../model/canvas-view";
import type { TeamSection } from "../model/team-section";
import { layoutTeamTiles } from "../model/tiles";
import { CanvasControls } from "./canvas-controls";
import { DragPreview, dropHintOf, laneMarkerOf } from "./drag-feedback";
import type { TeamMenuProps } from "./team-menu";
import { TeamTile } from "./team-tile";
import { useArrangement } from "./use-arrangement";
import { type BotTarget, useCanvasDrags } from "./use-canvas-drags";
import { type ObservableView, useCanvasView, ZOOM_STEP } from "./use-canvas-view";
import { useComputerDrop } from "./use-computer-drop";
import { World } from "./world";

const PAN_STEP = 60;
const TILE_STEP = 10;
const LONG_TILE_STEP = 40;

const ARROWS: Readonly<Record<string, Point>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

export interface TeamMapCanvasProps {
  /** In display order. */
  readonly sections: readonly TeamSection[];
  /** If false, the user can arrange the map but not change the teams. */
  readonly canManage: boolean;
  /** The computer of each team, by team key. */
  readonly teamComputers: ReadonlyMap<string | null, Pick<TeamComputer, "name" | "state">>;
  readonly connectedBotIds: ReadonlySet<string>;
  /** Resolves to whether the bot has been moved to the team. */
  readonly onMove: (bot: Bot, team: string) => Promise<boolean>;
  readonly onManage: TeamMenuProps["onChoose"];
  readonly onComputerDrop: (computerId: string, team: string) => void;
  readonly onOpenComputers: () => void;
}

/**
 * The teams as tiles on an endless plane. Arranging changes only this user's view of the map; dropping a bot on another
 * team moves it there.
 */
export function TeamMapCanvas({ sections, canManage, teamComputers, connectedBotIds, ...on }: TeamMapCanvasProps) {
  const region = useRef<HTMLElement>(null);
  const arrangement = useArrangement(sections);
  const { isReady, positions, botOrder } = arrangement;
  const [status, setStatus] = useState("");
  const [movingBotId, setMovingBotId] = useState<string>();
  const selectedBotId = useAppStore(({ settingsOpen, selectedId }) => (settingsOpen ? selectedId : undefined));

  const tiles = useMemo(() => layoutTeamTiles(sections, positions), [sections, positions]);
  const [view] = useState<ObservableView>(() => new Observable(INITIAL_VIEW));
  const homeOf = (botId: string) => homeOfBot(sections, botOrder, botId);
  const { drag, startPan, startTeamDrag, startBotDrag } = useCanvasDrags({
    region,
    view,
    tiles,
    homeOf,
    canMoveBots: canManage,
    onDropTeam: placeTeam,
    onDropBot: (target) => (target.kind === "lane" ? arrangeBot(target.home, target.place) : void moveBot(target)),
  });
  const controls = useCanvasView(region, view, {
    tiles,
    isReady,
    isDragging: drag !== undefined,
    centredBotId: selectedBotId,
  });
  const computerDrop = useComputerDrop(canManage ? on.onComputerDrop : undefined);

  function placeTeam(key: string, at: Point): void {
    arrangement.setPositions(new Map(positions).set(key, at));
  }
  function arrangeBot({ bot, section }: BotHome, place: number): void {
    const order = arrangedIds(lanesOf(section, botOrder), bot.id, place);
    arrangement.setBotOrder(new Map(botOrder).set(section.key, order));
    setStatus(translate("canvas.arrangedBot", { name: bot.name, team: section.name }));
  }
  async function moveBot({ bot, key }: Extract<BotTarget, { kind: "team" }>): Promise<void> {
    const names = { name: bot.name, team: key || translate("settings.section.general") };
    setMovingBotId(bot.id);
    setStatus(translate("canvas.reviewMove", names));
    try {
      const isMoved = await on.onMove(bot, key);
      setStatus(isMoved ? translate("canvas.moved", names) : translate("canvas.moveCancelled"));
    } catch (error) {
      setStatus(reasonOf(error));
    }
    setMovingBotId(undefined);
  }

  function handlePress(event: PointerEvent<HTMLElement>): void {
    // Presses in an open menu bubble to the canvas too.
    if (!(event.target instanceof Element && event.currentTarget.contains(event.target))) return;
    const { botId, teamKey } = dragHandleAt(event.target);
    const home = botId === undefined ? undefined : homeOf(botId);
    const tile = tiles.find(({ key }) => key === teamKey);
    if (home) {
      if (isReady && movingBotId === undefined) startBotDrag(event, home.bot);
    } else if (tile) {
      if (isReady) startTeamDrag(event, tile);
    } else if (!event.target.closest("button, a, input, select, summary, [data-team-key]")) startPan(event);
  }

  function handleKey(event: KeyboardEvent<HTMLElement>): void {
    const isHandled = event.target === event.currentTarget ? moveCamera(event) : arrangeByKey(event);
    if (!isHandled) return;
    event.preventDefault();
    event.stopPropagation();
  }
  function moveCamera({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
    if (ctrlKey || metaKey || altKey) return false;
    const arrow = ARROWS[key];
    if (arrow) controls.pan({ x: -arrow.x * PAN_STEP, y: -arrow.y * PAN_STEP });
    else if (key === "+" || key === "=") controls.zoom(ZOOM_STEP);
    else if (key === "-") controls.zoom(1 / ZOOM_STEP);
    else if (key === "0") controls.fit();
    else return false;
    return true;
  }
  function arrangeByKey({ key, altKey, shiftKey, target }: KeyboardEvent): boolean {
    const arrow = ARROWS[key];
    if (!arrow || !isReady || !(target instanceof Element)) return false;
    const { botId, teamKey } = dragHandleAt(target);
    const tile = tiles.find((tile) => tile.key === teamKey);
    if (tile) {
      const step = shiftKey ? LONG_TILE_STEP : TILE_STEP;
      placeTeam(tile.key, { x: tile.x + arrow.x * step, y: tile.y + arrow.y * step });
      return true;
    }
    const home = altKey && arrow.y !== 0 && botId !== undefined ? homeOf(botId) : undefined;
    if (home) arrangeBot(home, home.lane.indexOf(home.bot) + arrow.y);
    return home !== undefined;
  }
  function revealFocus({ target, currentTarget }: FocusEvent<HTMLElement>): void {
    resetScroll({ currentTarget });
    if (target !== currentTarget && target.matches("[data-canvas-world] :focus-visible")) controls.reveal(target);
  }

  const hint = dropHintOf(sections, drag, computerDrop.target);
  const botDrag = drag?.kind === "bot" ? drag : undefined;
  const marker = laneMarkerOf(botDrag?.target);
  const markedTeam = botDrag?.target?.kind === "lane" ? botDrag.target.home.section.key : undefined;
  return (
    <section
      ref={region}
      data-team-canvas
      aria-label={translate("canvas.region")}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard pans and zooms the focused canvas
      tabIndex={0}
      className={classNames(
        "relative min-h-0 min-w-0 flex-1 touch-none select-none overflow-hidden bg-app -outline-offset-2",
        drag && "cursor-grabbing **:cursor-grabbing!",
      )}
      onPointerDown={handlePress}
      onKeyDown={handleKey}
      onFocus={revealFocus}
      onScroll={resetScroll}
      {...computerDrop.handlers}
    >
      <World view={view}>
        {tiles.map(({ key, x, y, width, height }, index) => {
          const section = sections[index];
          const place = drag?.kind === "team" && drag.key === key ? drag.at : { x, y };
          return (
            section && (
              <TeamTile
                key={`team ${key}`}
                section={section}
                {...place}
                width={width}
                height={height}
                botOrder={botOrder}
                view={view}
                isReady={isReady}
                isDragged={drag?.kind === "team" && drag.key === key}
                dropHint={hint?.newHome === key ? hint.text : undefined}
                marker={markedTeam === key ? marker : undefined}
                selectedBotId={selectedBotId}
                movingBotId={botDrag?.bot.id ?? movingBotId}
                connectedBotIds={connectedBotIds}
                computer={canManage ? teamComputers.get(key) : undefined}
                onOpenComputers={on.onOpenComputers}
                onManage={canManage ? on.onManage : undefined}
              />
            )
          );
        })}
      </World>
      {botDrag && <DragPreview bot={botDrag.bot} at={botDrag.at} hint={hint?.text} />}
      <CanvasControls view={view} controls={controls} status={hint?.text ?? status} />
    </section>
  );
}

/** Undoes the browser's scrolling to a focused element, because the view pans to it instead. */
function resetScroll({ currentTarget }: { readonly currentTarget: Element }): void {
  currentTarget.scrollTo(0, 0);
}

/** Returns the drag handle, of a bot or of a team, that contains an element. */
function dragHandleAt(element: Element): { readonly botId?: string; readonly teamKey?: string } {
  return {
    botId: element.closest<HTMLElement>("[data-bot-id]")?.dataset.botId,
    teamKey: element.closest<HTMLElement>("[data-arrange-team]")?.dataset.arrangeTeam,
  };
}
