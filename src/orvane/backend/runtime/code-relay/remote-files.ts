import type { IdePairing } from "@shared/code-remote/pairing-link";
import { IdeRemoteError } from "@shared/code-remote/remote-error";
import { joinPath, type RemoteFile } from "@shared/code-remote/remote-folder";
import { deriveIdePairingKeys, openSealedIdeFile, sealIdeMessage } from "@shared/code-remote/sealed-file";
import { isRecord } from "@shared/values/is-record";
import type { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";

/** The request timeout. It is longer than the platform waits for the computer. */
const IDE_RPC_TIMEOUT_MS = 35_000;

/** Reads and decrypts a file of the paired computer. */
export async function readSealedIdeFile(pairing: IdePairing, file: RemoteFile): Promise<unknown> {
  const params = { path: joinPath(pairing.root, ...file.path), encoding: "utf-8" };
  const result = await tunnelRpc(pairing, "fs.read", params);
  const content = isRecord(result) ? result.content : undefined;
  if (typeof content !== "string") throw new HttpError("The computer sent no text", 502);
  return openSealedIdeFile(await deriveIdePairingKeys(pairing.psk), "d2p", file.logicalName, content);
}

/** Like `readSealedIdeFile`, for a JSON file that matches the schema. */
export async function readIdeRecord<Schema extends z.ZodType>(
  pairing: IdePairing,
  file: RemoteFile,
  schema: Schema,
): Promise<z.output<Schema>> {
  const record = schema.safeParse(await readSealedIdeFile(pairing, file));
  if (!record.success) throw new IdeRemoteError("Sealed file holds another record", "malformed");
  return record.data;
}

export async function writeSealedIdeFile(pairing: IdePairing, file: RemoteFile, record: object): Promise<void> {
  const content = await sealIdeMessage(await deriveIdePairingKeys(pairing.psk), "p2d", file.logicalName, record);
  const path = joinPath(pairing.root, ...file.path);
  await tunnelRpc(pairing, "fs.write", { path, content, encoding: "utf-8" });
}

async function tunnelRpc({ tunnelId }: IdePairing, method: "fs.read" | "fs.write", params: object): Promise<unknown> {
  const timeoutMs = IDE_RPC_TIMEOUT_MS;
  const response = await cloudApi.post(`/tunnel/rpc/${tunnelId}`, { method, params }, { timeoutMs });
  return isRecord(response) ? response.result : undefined;
}
