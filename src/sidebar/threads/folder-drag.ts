import { z } from "zod";

/** The MIME type of folder drags. It differs from that of section drags, so that the enclosing section ignores them. */
export const FOLDER_DRAG_TYPE = "application/x-opennibbbot-folder";

const dragSchema = z.object({ botId: z.string(), projectId: z.string() });

export function serializeFolderDrag(botId: string, projectId: string): string {
  return JSON.stringify({ botId, projectId } satisfies z.infer<typeof dragSchema>);
}

/** Returns the dragged folder's id, if it is one of this bot's folders. */
export function parseFolderDrag(data: string, botId: string, folderIds: readonly string[]): string | undefined {
  try {
    const drag = dragSchema.parse(JSON.parse(data));
    return drag.botId === botId ? folderIds.find((id) => id === drag.projectId) : undefined;
  } catch {
    return undefined;
  }
}
