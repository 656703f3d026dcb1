import { createHmac, randomBytes } from "node:crypto";
import { IDE_UPLOAD_CHUNK_BYTES } from "@shared/code-remote/commands";
import { IDE_MEDIA_MAX_CHUNKS, type IdeMediaRef } from "@shared/code-remote/records";
import { mediaChunkFile, mediaFile } from "@shared/code-remote/remote-folder";
import type { SealedFolder } from "./sealed-folder";

export interface MediaContent {
  readonly bytes: Buffer;
  readonly name: string;
  readonly mime: string;
}

/** The maximum size of a file in bytes. */
export const MAX_MEDIA = IDE_MEDIA_MAX_CHUNKS * IDE_UPLOAD_CHUNK_BYTES;

export const TOO_LARGE = "That file is too large to show on the phone.";

const KEPT_MS = 60 * 60_000;

/** Publishes files of this computer for the phone. */
export class Media {
  readonly #folder: SealedFolder;
  /** The key from which media ids are derived. The platform sees the ids, so they must not reveal the file. */
  readonly #idKey = randomBytes(32);
  /** When each file was last published, by media id. */
  readonly #publishedAt = new Map<string, number>();
  readonly #published = new Map<string, Promise<IdeMediaRef>>();

  constructor(folder: SealedFolder) {
    this.#folder = folder;
  }

  /** Publishes a file that the phone loads immediately. */
  async publish(content: MediaContent): Promise<IdeMediaRef> {
    const id = randomBytes(16).toString("hex");
    this.#publishedAt.set(id, Date.now());
    return this.#write(id, content);
  }

  /** Deletes files that were last published more than an hour ago, such as earlier versions of an image. */
  async removeOld(): Promise<void> {
    for (const [id, publishedAt] of this.#publishedAt) {
      if (Date.now() - publishedAt < KEPT_MS) continue;
      this.#publishedAt.delete(id);
      this.#published.delete(id);
      for (const name of await this.#folder.list("media")) {
        if (name.startsWith(id)) await this.#folder.remove({ path: ["media", name] });
      }
    }
  }

  /** Publishes an image of a transcript. The same key returns the same reference without loading the content again. */
  publishOnce(key: string, load: () => Promise<MediaContent>): Promise<IdeMediaRef> {
    const id = createHmac("sha256", this.#idKey).update(key).digest("hex").slice(0, 32);
    this.#publishedAt.set(id, Date.now());
    const known = this.#published.get(id);
    if (known) return known;
    const published = load().then((content) => this.#write(id, content));
    this.#published.set(id, published);
    published.catch(() => this.#published.delete(id));
    return published;
  }

  async #write(id: string, { bytes, name, mime }: MediaContent): Promise<IdeMediaRef> {
    if (bytes.length > MAX_MEDIA) throw new Error(TOO_LARGE);
    const chunks = Math.max(1, Math.ceil(bytes.length / IDE_UPLOAD_CHUNK_BYTES));
    for (let chunk = 0; chunk < chunks; chunk++) {
      const start = chunk * IDE_UPLOAD_CHUNK_BYTES;
      const data = bytes.subarray(start, start + IDE_UPLOAD_CHUNK_BYTES).toString("base64");
      await this.#folder.write(mediaChunkFile(id, chunk), { data });
    }
    await this.#folder.write(mediaFile(id), { chunks, bytes: bytes.length, mime, name });
    return { id, name, mime };
  }
}
