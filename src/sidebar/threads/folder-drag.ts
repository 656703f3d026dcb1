import { z } from "zod";

/** Folders are moved among those of their own bot; the section below never takes part. */
export const FOLDER_DRAG_TYPE = "application/x-opennibbbot-folder";

const dragSchema = z.object({ botId: z.string(), projectId: z.string() });

export function writeFolderDrag(botId: string, projectId: string): string {
  return JSON.stringify({ botId, projectId } satisfies z.infer<typeof dragSchema>);
}

/** The folder that is being dragged, if it is one of these. */
export function readFolderDrag(data: string, botId: string, folderIds: readonly string[]): string | undefined {
  try {
    const drag = dragSchema.parse(JSON.parse(data));
    return drag.botId === botId ? folderIds.find((id) => id === drag.projectId) : undefined;
  } catch {
    return undefined;
  }
}
