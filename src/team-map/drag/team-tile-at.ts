/**
 * Team tiles are marked with `data-team-key`. While a computer is dragged over a tile, set the tile's
 * `data-computer-dropping` attribute to "true", which highlights the tile.
 */

/**
 * The team tile at a point of the window, if any. Whatever follows the pointer must not take pointer events, or it
 * hides the tile.
 */
export function teamTileAt({ clientX, clientY }: Pick<PointerEvent, "clientX" | "clientY">): HTMLElement | undefined {
  const element = document.elementFromPoint(clientX, clientY);
  return element?.closest<HTMLElement>("[data-team-canvas] [data-team-key]") ?? undefined;
}
