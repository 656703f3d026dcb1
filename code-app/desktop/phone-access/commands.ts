import type { IdeCommand, IdeUploadRef } from "@shared/code-remote/commands";
import { IDE_PHOTO_MAX_BYTES } from "@shared/code-remote/commands";
import { type IdeCommandResult, ideChunkSchema } from "@shared/code-remote/records";
import { uploadFile } from "@shared/code-remote/remote-folder";
import { reasonOf } from "@shared/errors/reason";
import { type DaemonClient, DISCONNECTED } from "../../client/daemon-client";
import { openChatFile, savePhoto } from "./chat-files";
import type { SharedChat } from "./chat-records";
import { openLocalPage } from "./local-page";
import type { Media } from "./media";
import type { SealedFolder } from "./sealed-folder";

export interface CommandContext {
  /** Resolves to the daemon's client. Waits briefly if the daemon is not connected. */
  readonly daemon: () => Promise<DaemonClient>;
  /** Returns the chat; undefined unless it is shared. */
  readonly chat: (agentId: string) => SharedChat | undefined;
  readonly folder: SealedFolder;
  readonly media: Media;
}

/** Executes a command from the phone. Rejects with a message for the user if that is impossible. */
export async function runCommand(command: IdeCommand, context: CommandContext): Promise<IdeCommandResult> {
  const { agentId } = command;
  const chat = context.chat(agentId);
  if (!chat) throw new Error("This chat is not shared with the phone.");
  const { folder } = chat.workspace;
  switch (command.kind) {
    case "send": {
      const files: string[] = [];
      for (const photo of command.images ?? []) {
        files.push(await savePhoto(folder, await takePhoto(photo, context.folder), photo.mime));
      }
      // The id makes the daemon accept the message only once, even if the daemon exited before responding.
      const options = { id: command.id, mayWait: true, ...(files.length > 0 && { files }) };
      const send = async () => (await context.daemon()).sendAgentMessage(agentId, command.text, options);
      const { isWaiting } = await send().catch((error) => {
        if (reasonOf(error) !== DISCONNECTED) throw error;
        return send();
      });
      return isWaiting ? { ok: true, note: "Queued until the current turn ends" } : { ok: true };
    }
    case "answer":
      await (await context.daemon()).respondToPermission(agentId, command.requestId, {
        behavior: "allow",
        updatedInput: { answers: command.answers },
      });
      return { ok: true };
    case "permission":
      await (await context.daemon()).respondToPermission(agentId, command.requestId, responseOf(command, chat));
      return { ok: true };
    case "mode":
      await (await context.daemon()).setAgentMode(agentId, command.modeId, true);
      return { ok: true };
    case "cancel":
      await (await context.daemon()).cancelAgent(agentId);
      return { ok: true };
    case "open":
      return { ok: true, media: await context.media.publish(await openChatFile(folder, command.path)) };
    case "page":
      return { ok: true, media: await context.media.publish(await openLocalPage(command.url)) };
  }
}

/**
 * Returns the response to a permission request. Omits the suggested rules, so that the phone can never create a
 * permanent one.
 */
function responseOf({ requestId, optionId }: Extract<IdeCommand, { kind: "permission" }>, { agent }: SharedChat) {
  const request = agent.pendingPermissions.find(({ id }) => id === requestId);
  if (!request) throw new Error("This request is no longer open");
  const action = request.actions?.find(({ id }) => id === optionId);
  if (action) return { behavior: action.behavior, selectedActionId: action.id };
  if (optionId !== "allow" && optionId !== "deny") throw new Error("This request has no such answer");
  return { behavior: optionId } as const;
}

async function takePhoto({ upload, chunks }: IdeUploadRef, folder: SealedFolder): Promise<Buffer> {
  const files = Array.from({ length: chunks }, (_, chunk) => uploadFile(upload, chunk));
  const pieces: Buffer[] = [];
  for (const file of files) {
    const { data } = ideChunkSchema.parse(await folder.read(file));
    pieces.push(Buffer.from(data, "base64"));
  }
  const photo = Buffer.concat(pieces);
  if (photo.length > IDE_PHOTO_MAX_BYTES) throw new Error("That photo is too large");
  for (const file of files) await folder.remove(file);
  return photo;
}
