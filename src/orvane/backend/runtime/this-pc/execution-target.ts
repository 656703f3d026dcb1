import { z } from "zod";
import type { ExecutionTarget } from "@/lib/records/computer";
import { HttpError } from "../../router/responses";
import { localComputerBridge, parseComputerState } from "./local-computer";

const text = z.string().catch("");

/** The target requested by the UI. Anything other than a valid "computer" target means the cloud. */
const requestSchema = z
  .object({
    target: z.literal("computer"),
    workingDirectory: text,
    additionalFolders: z.array(z.unknown()).catch([]),
  })
  .optional()
  .catch(undefined);

/**
 * Validates where a thread should run and returns the target to store. The error messages tell the user what to do
 * first.
 */
export async function resolveExecutionTarget(requested: unknown): Promise<ExecutionTarget> {
  const wanted = requestSchema.parse(requested);
  if (!wanted) return { target: "cloud" };
  const bridge = localComputerBridge();
  if (!bridge) throw new HttpError("Working on a computer needs Orvane Zoravar", 409);
  const { paired, deviceId, deviceName } = parseComputerState(await bridge.status());
  if (!paired || !deviceId) throw new HttpError("Connect this computer first", 409);

  const { workingDirectory } = wanted;
  if (workingDirectory) {
    const { exists, approved } = await bridge.checkFolder(workingDirectory);
    if (!exists) throw new HttpError(`${workingDirectory} does not exist on this computer`, 400);
    if (!approved) throw new HttpError(`Choose ${workingDirectory} in the folder picker first`, 403);
  }
  const additionalFolders = wanted.additionalFolders.filter(
    (folder): folder is string => typeof folder === "string" && folder !== "",
  );
  for (const folder of additionalFolders) {
    const { exists, approved } = await bridge.checkFolder(folder);
    if (!exists || !approved) throw new HttpError(`${folder} isn't an approved folder on this computer`, 403);
  }
  return {
    target: "computer",
    deviceId,
    deviceName,
    ...(workingDirectory && { workingDirectory }),
    ...(additionalFolders.length > 0 && { additionalFolders }),
  };
}
