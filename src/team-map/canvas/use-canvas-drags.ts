import { type PointerEvent as ReactPointerEvent, type RefObject, useEffectEvent, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import { teamTileAt } from "../drag/team-tile-at";
import { type PointerDrag, usePointerDrag } from "../drag/use-pointer-drag";
import type { BotHome, Point } from "../model/arrangement";
import { placeInLane, type TeamTile } from "../model/tiles";
import type { ObservableView } from "./use-canvas-view";

/** The item that the user is dragging. */
export type CanvasDrag =
  | { readonly kind: "pan" }
  /** `at` is the new place of the team's tile in the world. */
  | { readonly kind: "team"; readonly key: string; readonly at: Point }
  /** `at` is the pointer in pixels of the canvas. */
  | { readonly kind: "bot"; readonly bot: Bot; readonly at: Point; readonly target: BotTarget | undefined };

/** Where a dragged bot would land: at a place in its lane, or in another team. */
export type BotTarget =
  | { readonly kind: "lane"; readonly home: BotHome; readonly place: number }
  | { readonly kind: "team"; readonly bot: Bot; readonly key: string };

interface DragOptions {
  readonly region: RefObject<HTMLElement | null>;
  readonly view: ObservableView;
  readonly tiles: readonly TeamTile[];
  readonly homeOf: (botId: string) => BotHome | undefined;
  /** Whether bots can be dropped on other teams. */
  readonly canMoveBots: boolean;
  readonly onDropTeam: (key: string, at: Point) => void;
  readonly onDropBot: (target: BotTarget) => void;
}

/** Drags bots, team tiles and the canvas itself. */
export function useCanvasDrags({ region, view, ...options }: DragOptions) {
  const [drag, setDrag] = useState<CanvasDrag>();
  const { start } = usePointerDrag();
  // A drag outlasts the render in which it began, and teams and bots can change meanwhile.
  const dropTeam = useEffectEvent(options.onDropTeam);
  const dropBot = useEffectEvent(options.onDropBot);
  const targetAt = useEffectEvent((botId: string, pointer: PointerEvent): BotTarget | undefined => {
    const home = options.homeOf(botId);
    const key = teamTileAt(pointer)?.dataset.teamKey;
    const tile = options.tiles.find((tile) => tile.key === key);
    if (!home || !tile) return undefined;
    if (home.section.key !== tile.key) {
      return options.canMoveBots ? { kind: "team", bot: home.bot, key: tile.key } : undefined;
    }
    const { y, scale } = view.get();
    const height = (pointInRegion(pointer).y - y) / scale - tile.y;
    const ids = home.lane.map(({ id }) => id);
    return { kind: "lane", home, place: placeInLane(ids, botId, height) };
  });

  function pointInRegion({ clientX, clientY }: PointerEvent): Point {
    const { left = 0, top = 0 } = region.current?.getBoundingClientRect() ?? {};
    return { x: clientX - left, y: clientY - top };
  }
  function startDrag(press: ReactPointerEvent, { onMove, onEnd }: Pick<PointerDrag, "onMove" | "onEnd">): void {
    if (!region.current) return;
    start(press.nativeEvent, {
      surface: region.current,
      onMove,
      onEnd(released) {
        setDrag(undefined);
        onEnd(released);
      },
    });
  }

  return {
    drag,
    startPan(press: ReactPointerEvent): void {
      const before = view.get();
      let hasMoved = false;
      startDrag(press, {
        onMove({ clientX, clientY }) {
          if (!hasMoved) setDrag({ kind: "pan" });
          hasMoved = true;
          view.change({ x: before.x + clientX - press.clientX, y: before.y + clientY - press.clientY });
        },
        onEnd(released) {
          if (hasMoved && !released) view.change(before);
        },
      });
    },
    startTeamDrag(press: ReactPointerEvent, { key, x, y }: TeamTile): void {
      const { scale } = view.get();
      const placeAt = ({ clientX, clientY }: PointerEvent) => ({
        x: x + (clientX - press.clientX) / scale,
        y: y + (clientY - press.clientY) / scale,
      });
      startDrag(press, {
        onMove: (pointer) => setDrag({ kind: "team", key, at: placeAt(pointer) }),
        onEnd: (released) => released && dropTeam(key, placeAt(released)),
      });
    },
    startBotDrag(press: ReactPointerEvent, bot: Bot): void {
      startDrag(press, {
        onMove: (pointer) =>
          setDrag({ kind: "bot", bot, at: pointInRegion(pointer), target: targetAt(bot.id, pointer) }),
        onEnd(released) {
          const target = released && targetAt(bot.id, released);
          if (target) dropBot(target);
        },
      });
    },
  } as const;
}
