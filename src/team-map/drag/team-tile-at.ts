/**
 * Team tiles are marked with `data-team-key`. Set `data-computer-dropping` to "true" on a tile to highlight it as the
 * target of a dragged computer, and remove it when the drag leaves or ends.
 */

/**
 * The team tile at a point of the window, if any. Whatever follows the pointer must not take pointer events, or it hides
 * the tile.
 */
export function teamTileAt({ clientX, clientY }: Pick<PointerEvent, "clientX" | "clientY">): HTMLElement | undefined {
  const element = document.elementFromPoint(clientX, clientY);
  return element?.closest<HTMLElement>("[data-team-canvas] [data-team-key]") ?? undefined;
}
