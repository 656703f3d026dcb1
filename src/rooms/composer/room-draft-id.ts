/** The id of the unsent text in a room, or in the replies to its message number `thread`. */
export function roomDraftId(roomId: string, thread?: number): string {
  return thread === undefined ? `cloud-room:${roomId}` : `cloud-room:${roomId}:${thread}`;
}
