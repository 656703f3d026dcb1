import { mkdir, readdir, readFile, rm, stat } from "node:fs/promises";
import { dirname, join, sep } from "node:path";
import type { RemoteFile } from "@shared/code-remote/remote-folder";
import { type IdePairingKeys, isSealedWith, openSealedIdeFile, sealIdeMessage } from "@shared/code-remote/sealed-file";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";
import { isTunnelMethod, TUNNEL_METHODS } from "@shared/this-pc/tunnel-methods";
import type { TunnelErrorCode } from "@shared/this-pc/tunnel-protocol";

const TIME_ID = "[0-9A-HJKMNP-TV-Z]{26}";
const FROM_COMPUTER = new RegExp(
  `^(?:state|agents/[\\w-]{1,96}|outbox/${TIME_ID}|media/[\\da-f]{32}(?:\\.\\d{1,2})?)\\.json$`,
);
const FROM_PHONE = new RegExp(`^(?:inbox/${TIME_ID}|upload/${TIME_ID}\\.\\d{1,2})\\.json$`);

/** The maximum size of a file that the phone writes, which exceeds the largest piece of a photo. */
const MAX_WRITTEN = 400_000;

const NEW_CODE = "Orvane Code has a new pairing code. Scan it again from Settings → Phone access.";

/** The error for a rejected call over the tunnel. */
export class RefusedCall extends Error {
  readonly code: TunnelErrorCode;

  constructor(code: TunnelErrorCode, message: string) {
    super(message);
    this.code = code;
  }
}

/**
 * The folder that this computer and the phone share. Its files are encrypted, so that the platform that relays them
 * cannot read them.
 */
export class SealedFolder {
  readonly root: string;
  readonly #keys: IdePairingKeys;
  readonly #writing = new Set<Promise<void>>();
  #isClosed = false;

  constructor(root: string, keys: IdePairingKeys) {
    this.root = root;
    this.#keys = keys;
  }

  async write(file: RemoteFile, record: object): Promise<void> {
    await this.#replace(this.#pathOf(file), await sealIdeMessage(this.#keys, "d2p", file.logicalName, record));
  }

  /** Resolves once all writes have ended, so that the folder can be deleted. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.allSettled(this.#writing);
  }

  /**
   * Decrypts a file that the phone has written. Rejects with an `IdeRemoteError` if the phone did not encrypt it for
   * this path.
   */
  async read(file: RemoteFile): Promise<unknown> {
    return openSealedIdeFile(this.#keys, "p2d", file.logicalName, await readFile(this.#pathOf(file), "utf8"));
  }

  async remove(file: Pick<RemoteFile, "path">): Promise<void> {
    await rm(this.#pathOf(file), { force: true });
  }

  /** Returns the file names in a subfolder, sorted. */
  async list(subfolder: string): Promise<string[]> {
    return (await readdir(join(this.root, subfolder)).catch(ignored("a missing subfolder is empty", []))).sort();
  }

  /** Deletes the files of a subfolder that were written before the given time. */
  async removeOld(subfolder: string, before: number): Promise<void> {
    for (const name of await this.list(subfolder)) {
      const path = join(this.root, subfolder, name);
      const written = (await stat(path).catch(ignored("another process has removed it")))?.mtimeMs;
      if (written !== undefined && written < before) await rm(path, { force: true });
    }
  }

  /**
   * Handles a call from the tunnel. The phone can read the files of this computer, and write commands and photos; all
   * other paths are rejected.
   */
  async serve(method: string, args: unknown): Promise<object> {
    if (!isTunnelMethod(method)) throw new RefusedCall("UNSUPPORTED", `Orvane Code has no method ${method}`);
    if (method === "fs.read") {
      const { path, encoding, offset, length } = TUNNEL_METHODS[method].parse(args);
      const content = await readFile(this.#requireAllowedPath(path, FROM_COMPUTER)).catch(() => {
        throw new RefusedCall("NOT_FOUND", "There is no such file");
      });
      const piece = content.subarray(offset, length === undefined ? undefined : offset + length);
      return { content: piece.toString(encoding), encoding, size: content.length };
    }
    if (method === "fs.write") {
      const { path, content, encoding } = TUNNEL_METHODS[method].parse(args);
      if (content.length > MAX_WRITTEN) throw new RefusedCall("TOO_LARGE", "This file is too large");
      const bytes = Buffer.from(content, encoding);
      const file = this.#requireAllowedPath(path, FROM_PHONE);
      // Reject it now: the phone deletes a message from its draft as soon as this computer has accepted the file.
      if (!isSealedWith(this.#keys, bytes.toString())) throw new RefusedCall("FAILED", NEW_CODE);
      await this.#replace(file, bytes);
      return { size: bytes.length };
    }
    throw new RefusedCall("NOT_SHARED", "Orvane Code shares only its remote folder");
  }

  async #replace(path: string, content: string | Buffer): Promise<void> {
    if (this.#isClosed) throw new Error("Phone access has ended");
    const written = writePrivateFile(path, content);
    this.#writing.add(written);
    await written.finally(() => this.#writing.delete(written));
  }

  #requireAllowedPath(path: string, names: RegExp): string {
    const start = this.root + sep;
    const name = path.startsWith(start) ? path.slice(start.length).replaceAll(sep, "/") : "";
    if (!names.test(name)) throw new RefusedCall("NOT_SHARED", "Orvane Code shares only its remote folder");
    return path;
  }

  #pathOf({ path }: Pick<RemoteFile, "path">): string {
    return join(this.root, ...path);
  }
}

async function writePrivateFile(path: string, content: string | Buffer): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  await replaceFile(path, content, { mode: 0o600 });
}
