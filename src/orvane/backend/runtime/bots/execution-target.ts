import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import type { ExecutionTarget } from "@/lib/records/computer";
import { HttpError } from "../../router/responses";

const text = z.string().catch("");

const statusSchema = z.object({ paired: z.boolean().catch(false), deviceId: text, deviceName: text });
const folderSchema = z.object({ exists: z.boolean().catch(false), approved: z.boolean().catch(false) });

/** The target requested by the UI. Anything other than a valid "computer" target means the cloud. */
const requestSchema = z
  .object({
    target: z.literal("computer"),
    workingDirectory: text,
    additionalFolders: z.array(z.unknown()).catch([]),
  })
  .optional()
  .catch(undefined);

type ThisPc = NonNullable<NonNullable<ReturnType<typeof desktopBridge>>["localComputer"]>;

/** Validates where a thread should run and returns the target to store. Errors tell the user what to do first. */
export async function resolveExecutionTarget(requested: unknown): Promise<ExecutionTarget> {
  const wanted = requestSchema.parse(requested);
  if (!wanted) return { target: "cloud" };
  const thisPc = desktopBridge()?.localComputer;
  if (!thisPc?.status) throw new HttpError("Working on a computer needs Orvane Zoravar", 409);
  const { paired, deviceId, deviceName } = statusSchema.parse(await thisPc.status());
  if (!paired || !deviceId) throw new HttpError("Connect this computer first", 409);

  const { workingDirectory } = wanted;
  if (workingDirectory) {
    const { exists, approved } = await checkFolder(thisPc, workingDirectory);
    if (!exists) throw new HttpError(`${workingDirectory} does not exist on this computer`, 400);
    if (!approved) throw new HttpError(`Choose ${workingDirectory} in the folder picker first`, 403);
  }
  const additionalFolders = wanted.additionalFolders.filter(
    (folder): folder is string => typeof folder === "string" && folder !== "",
  );
  for (const folder of additionalFolders) {
    const { exists, approved } = await checkFolder(thisPc, folder);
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

async function checkFolder(thisPc: ThisPc, folder: string): Promise<z.infer<typeof folderSchema>> {
  return folderSchema.parse((await thisPc.checkFolder?.(folder)) ?? {});
}
