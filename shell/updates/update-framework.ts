import { createHash } from "node:crypto";
import { constants, createReadStream, createWriteStream } from "node:fs";
import { access, mkdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { ignored } from "@shared/errors/ignored";
import { parse } from "yaml";
import { z } from "zod";
import { feedFileUrl, fetchFromFeed, manifestName, openDownload } from "./feed";
import { unpackRelease } from "./unpack-release";

const fileSchema = z.object({ url: z.string(), sha512: z.string().optional(), size: z.number().positive() });
const infoSchema = z.object({ version: z.string(), files: z.array(fileSchema), sha512: z.string().optional() });

export type UpdateInfo = z.infer<typeof infoSchema>;
type UpdateFile = z.infer<typeof fileSchema>;

const CHANGED_ARCHIVE = "the downloaded update does not match its checksum — refusing the update";
const DISK_FULL = "the disk is full";

/** A downloaded archive whose checksum has been verified. */
export interface DownloadedUpdate {
  /** Verifies the archive again and unpacks it beside the installed app. Returns the new version's folder. */
  unpack(): Promise<string>;
}

/** Reads this system's manifest without verifying its signature. Returns undefined if it is invalid. */
export async function readUpdateInfo(feed: string): Promise<UpdateInfo | undefined> {
  const text = await (await fetchFromFeed(feed, manifestName(process.platform))).text();
  try {
    return infoSchema.parse(parse(text));
  } catch {
    return undefined;
  }
}

/** Downloads the update's archive into a work folder beside `installFolder`. Deletes the folder on failure. */
export async function downloadUpdate(
  feed: string,
  info: UpdateInfo,
  installFolder: string,
  onProgress: (percent: number) => void,
): Promise<DownloadedUpdate> {
  const file = info.files.find(({ url }) => url.includes(process.arch)) ?? info.files[0];
  if (!file) throw new Error(`the update feed lists no file for ${info.version}`);
  const workFolder = await createWorkFolder(installFolder);
  const archive = join(workFolder, "update.tar.gz");
  const discard = async (error: unknown): Promise<never> => {
    // Retry, because an extraction that fails can still be writing other files.
    await rm(workFolder, { recursive: true, force: true, maxRetries: 5 }).catch(
      ignored("the next download deletes the folder"),
    );
    throw isDiskFull(error) ? new Error(DISK_FULL, { cause: error }) : error;
  };
  await saveArchive(feed, file, archive, onProgress).catch(discard);

  const unpack = async () => {
    const hash = createHash("sha512");
    for await (const chunk of createReadStream(archive)) hash.update(chunk);
    if (hash.digest("base64") !== file.sha512) throw new Error(CHANGED_ARCHIVE);
    return unpackRelease(archive, workFolder, info.version);
  };
  return { unpack: () => unpack().catch(discard) };
}

/** Creates the work folder on the same file system as the app, so that the update can be installed by a rename. */
async function createWorkFolder(installFolder: string): Promise<string> {
  const folder = `${installFolder}.update`;
  try {
    await access(installFolder, constants.W_OK);
    await rm(folder, { recursive: true, force: true });
    await mkdir(folder, { mode: 0o700 });
  } catch (cause) {
    if (isDiskFull(cause)) throw new Error(DISK_FULL, { cause });
    throw new Error(`Move the app to a folder that you can write to: it cannot replace ${installFolder}`, { cause });
  }
  return folder;
}

function isDiskFull(error: unknown): boolean {
  return error instanceof Error && "code" in error && error.code === "ENOSPC";
}

async function saveArchive(
  feed: string,
  file: UpdateFile,
  path: string,
  onProgress: (percent: number) => void,
): Promise<void> {
  const response = await openDownload(feedFileUrl(feed, file.url));
  if (response.statusCode !== 200) {
    response.destroy();
    throw new Error(`update feed answered ${response.statusCode} for ${file.url}`);
  }
  const hash = createHash("sha512");
  let received = 0;
  async function* trackDownload(body: AsyncIterable<Uint8Array>) {
    try {
      for await (const chunk of body) {
        received += chunk.length;
        if (received > file.size) return;
        hash.update(chunk);
        onProgress((received / file.size) * 100);
        yield chunk;
      }
    } catch {
      // Ignore the error: an incomplete response is reported below.
    }
  }
  await pipeline(trackDownload(response), createWriteStream(path, { flags: "wx" }));
  if (received < file.size) throw new Error("the download was interrupted before it finished");
  if (received > file.size || hash.digest("base64") !== file.sha512) throw new Error(CHANGED_ARCHIVE);
}
