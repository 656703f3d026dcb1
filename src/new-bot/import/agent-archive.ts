import { readZipEntry, readZipText, type ZipListEntry, zipEntryList } from "@/lib/zip/zip-reader";
import { AGENT_IMPORT_MANIFEST, type ManifestAgent, parseAgentImportManifest, skillNameOf } from "./agent-manifest";

const MIB = 1024 * 1024;
const IMPORT_MAX_AVATAR_BYTES = 5 * MIB;
const IMPORT_MAX_SKILL_BYTES = 64 * 1024;
const IMPORT_MAX_FILE_BYTES = 25 * MIB;
/** The maximum total size of the working files of all agents. */
const IMPORT_MAX_TOTAL_BYTES = 100 * MIB;

const IMPORT_AVATAR_MIME_TYPES: Readonly<Record<string, string>> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  webp: "image/webp",
  gif: "image/gif",
};

/** How long to read the archive before yielding to the page's event loop. */
const TASK_MS = 30;

type Bytes = Uint8Array<ArrayBuffer>;

export interface ImportedFile {
  /** The path relative to the agent's files folder. */
  readonly path: string;
  readonly bytes: Bytes;
}

export interface ImportedAgent extends ManifestAgent {
  readonly avatar: { readonly bytes: Bytes; readonly mime: string } | undefined;
  readonly skills: readonly { readonly name: string; readonly body: string }[];
  readonly files: readonly ImportedFile[];
}

export interface AgentImport {
  readonly source: string;
  readonly agents: readonly ImportedAgent[];
  readonly warnings: readonly string[];
}

/**
 * Reads an exported archive of agents. Throws a user-facing error if it is not one. Smaller problems become warnings.
 */
export async function readAgentImportZip(archive: Uint8Array): Promise<AgentImport> {
  const entries = listEntries(archive);
  const manifestEntry = entries.find(({ path }) => path === AGENT_IMPORT_MANIFEST);
  const manifest = manifestEntry && (await readZipText(archive, manifestEntry));
  if (manifest === undefined) throw new Error(`The zip has no ${AGENT_IMPORT_MANIFEST} at its top level.`);
  const { source, agents, warnings } = parseAgentImportManifest(manifest);

  const reader = new PartsReader(archive, entries, [...warnings]);
  const loaded: ImportedAgent[] = [];
  for (const agent of agents) {
    const avatar = await reader.readAvatar(agent);
    const skills = await reader.readSkills(agent);
    loaded.push({ ...agent, avatar, skills, files: await reader.readFiles(agent) });
  }
  return { source, agents: loaded, warnings: reader.warnings };
}

function listEntries(archive: Uint8Array): readonly ZipListEntry[] {
  try {
    return zipEntryList(archive);
  } catch {
    throw new Error("That file is not a zip.");
  }
}

/** Loads the parts that the manifest lists, within the size limits, and adds a warning for each part that it skips. */
class PartsReader {
  readonly warnings: string[];
  readonly #archive: Uint8Array;
  readonly #entries: readonly ZipListEntry[];
  /** If several entries share a path, the first one counts. */
  readonly #byPath: ReadonlyMap<string, ZipListEntry>;
  #totalBytes = 0;
  #taskStartedAt = performance.now();

  constructor(archive: Uint8Array, entries: readonly ZipListEntry[], warnings: string[]) {
    this.#archive = archive;
    this.#entries = entries;
    this.#byPath = new Map(entries.toReversed().map((entry) => [entry.path, entry]));
    this.warnings = warnings;
  }

  async readAvatar({ name, avatarPath }: ManifestAgent): Promise<ImportedAgent["avatar"]> {
    if (!avatarPath) return undefined;
    const mime = IMPORT_AVATAR_MIME_TYPES[avatarPath.split(".").at(-1)?.toLowerCase() ?? ""];
    const bytes = mime && (await this.#readEntry(this.#byPath.get(avatarPath), IMPORT_MAX_AVATAR_BYTES));
    if (mime && bytes) return { bytes, mime };
    this.warnings.push(`${name}: the avatar could not be read (PNG, JPEG, WebP or GIF up to 5 MB).`);
    return undefined;
  }

  async readSkills({ name, skillPaths }: ManifestAgent): Promise<ImportedAgent["skills"]> {
    const skills: { name: string; body: string }[] = [];
    for (const path of skillPaths) {
      const skill = skillNameOf(path);
      const bytes = await this.#readEntry(this.#byPath.get(path), IMPORT_MAX_SKILL_BYTES);
      if (bytes) skills.push({ name: skill, body: new TextDecoder().decode(bytes) });
      else this.warnings.push(`${name}: skill ${skill} is missing or bigger than 64 KB.`);
    }
    return skills;
  }

  async readFiles({ name, filesPrefix }: ManifestAgent): Promise<readonly ImportedFile[]> {
    if (!filesPrefix) return [];
    const files: ImportedFile[] = [];
    for (const entry of this.#entries) {
      if (entry.dir || !entry.path.startsWith(filesPrefix) || entry.path.split("/").includes("..")) continue;
      const path = entry.path.slice(filesPrefix.length);
      const space = IMPORT_MAX_TOTAL_BYTES - this.#totalBytes;
      if (entry.size > Math.min(IMPORT_MAX_FILE_BYTES, space)) {
        this.warnings.push(`${name}: ${path} was left out (files go up to 25 MB each, 100 MB in all).`);
        continue;
      }
      // An entry can hold more than it declares, so the space that is left is a limit too.
      const bytes = await this.#readEntry(entry, Math.min(IMPORT_MAX_FILE_BYTES, space));
      if (bytes) files.push({ path, bytes });
      else this.warnings.push(`${name}: ${path} could not be read.`);
      this.#totalBytes += bytes?.length ?? 0;
    }
    return files;
  }

  async #readEntry(entry: ZipListEntry | undefined, cap: number): Promise<Bytes | undefined> {
    if (performance.now() - this.#taskStartedAt > TASK_MS) {
      await new Promise((resolve) => setTimeout(resolve));
      this.#taskStartedAt = performance.now();
    }
    return entry && readZipEntry(this.#archive, entry, cap);
  }
}
