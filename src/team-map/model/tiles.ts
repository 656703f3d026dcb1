import type { Point, TilePositions } from "./arrangement";
import type { TeamSection } from "./team-section";

/** The geometry of the map, in world pixels: pixels of the screen at a zoom of 100 %. */

export const BOT_TILE_WIDTH = 236;
export const BOT_TILE_HEIGHT = 126;
export const BOT_TILE_GAP = 16;
export const TEAM_TILE_INSET = 20;
export const TEAM_TILE_HEADER = 64;
/** The gap between the lane of the chiefs and that of the members. */
export const LANE_GAP = 40;

const MAP_MARGIN = 40;
const TILE_SPACING = 56;

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface TeamTile extends Point, Size {
  readonly key: string;
}

export function teamTileSize({ chiefs, members }: TeamSection): Size {
  const hasTwoLanes = chiefs.length > 0 && members.length > 0;
  const rows = Math.max(1, chiefs.length, members.length);
  return {
    width: (hasTwoLanes ? 2 * BOT_TILE_WIDTH + LANE_GAP : BOT_TILE_WIDTH) + 2 * TEAM_TILE_INSET,
    height: TEAM_TILE_HEADER + rows * (BOT_TILE_HEIGHT + BOT_TILE_GAP) - BOT_TILE_GAP + TEAM_TILE_INSET,
  };
}

/** Places the teams in two columns, except those that the user has moved. */
export function layoutTeamTiles(teams: readonly TeamSection[], positions: TilePositions): readonly TeamTile[] {
  const sizes = teams.map(teamTileSize);
  const leftWidth = Math.max(0, ...sizes.filter((_, index) => index % 2 === 0).map(({ width }) => width));
  let rowTop = MAP_MARGIN;
  return teams.map(({ key }, index) => {
    const size = sizes[index] ?? { width: 0, height: 0 };
    const isLeft = index % 2 === 0;
    if (isLeft && index > 0) {
      rowTop += Math.max(...sizes.slice(index - 2, index).map(({ height }) => height)) + TILE_SPACING;
    }
    const x = isLeft ? MAP_MARGIN : MAP_MARGIN + leftWidth + TILE_SPACING;
    return { key, x, y: rowTop, ...positions.get(key), ...size };
  });
}

/**
 * The place in a lane at which a bot is inserted when it is dropped at this height of its team tile. The lane is
 * measured as rendered, which still includes the dropped bot.
 */
export function placeInLane(laneIds: readonly string[], botId: string, height: number): number {
  const middleOf = (index: number) => TEAM_TILE_HEADER + index * (BOT_TILE_HEIGHT + BOT_TILE_GAP) + BOT_TILE_HEIGHT / 2;
  return laneIds.filter((id, index) => id !== botId && middleOf(index) <= height).length;
}
