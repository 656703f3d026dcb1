import type { BoardRevision, TreeDelta } from "../design/board-transfer";
import type { BoardEdit } from "../design/canvas-page/layer-changes";
import type { InspirationResults, InspirationSearch } from "../design/inspiration";
import type { DesignManifest, DesignNode } from "../design/types";
import type { WebsiteImport, WebsiteImportRequest } from "../design/website-import";
import type { DesignEngineInfo } from "../design-agent/engines";
import type { OpenInCodeInput, OpenInCodeResult } from "../design-agent/open-in-code";
import type { PermissionChoice } from "../design-agent/permission-card";
import type {
  DesignAgentEvent,
  DesignAgentTurn,
  DesignChatReference,
  DesignHistoryTurn,
  DesignPromptInput,
} from "../design-agent/turns";

type Invoke<Result, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Result>;
type Subscribe<Payload> = (listener: (payload: Payload) => void) => () => void;

/** A design loaded from its folder. The shell has normalised its content. */
export interface OpenedDesign extends DesignContent {
  /** The real path, with symlinks resolved. */
  readonly folder: string;
  readonly name: string;
  /**
   * What other programs changed in the pages of boards since the editor last read those boards. If it keeps a state of
   * its own of such a board, it must repeat the change there, or its next save would undo it.
   */
  readonly boardEdits?: Readonly<Record<string, BoardEdit>>;
}

/** The records are keyed by board id, which may be a name like "constructor": test with `Object.hasOwn`. */
export interface DesignContent {
  readonly manifest: DesignManifest;
  /** Each board's tree; null for a board whose file is missing or broken. */
  readonly artboards: Readonly<Record<string, DesignNode | null>>;
  /** Why a board's tree is null. */
  readonly errors: Readonly<Record<string, string>>;
  readonly tokens: string;
}

/** Files of the watched design that another program changed. */
export interface DesignChange {
  readonly folder: string;
  /** Paths relative to `design/`, such as "design.json" or "artboards/home.json". */
  readonly files: readonly string[];
}

export interface DesignVersion {
  readonly id: string;
  readonly at: number;
  readonly kind: "auto" | "agent" | "named" | "restore";
  readonly name: string | null;
  readonly boards: number;
  readonly bytes: number;
  readonly changes: {
    readonly first: boolean;
    readonly added: readonly string[];
    readonly edited: readonly string[];
    readonly removed: readonly string[];
    readonly tokens: boolean;
    readonly pages: boolean;
  };
}

export interface DesignToolsConnection {
  readonly name: string;
  readonly url: string;
  readonly key: string;
}

/** A board or one of its layers, as a page of its own. Its images may be `assets/…` sources. */
interface ExportedBoard {
  readonly folder: string;
  /** For the name of the file. */
  readonly name: string;
  readonly html: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
}

export interface ExportedFile {
  /** The path of the file. */
  readonly file: string;
  /** The names of the pictures that could not be loaded for it. */
  readonly missing: readonly string[];
}

export interface PictureExport extends ExportedBoard {
  readonly format: "png" | "svg" | "pdf";
  /** Pixels per CSS pixel of a PNG: 1, 2 or 3. */
  readonly scale: number;
  /** Saved in place of the HTML if the format is "svg". */
  readonly svg?: string;
}

interface VideoExport extends ExportedBoard {
  /** 3, 5 or 10. */
  readonly seconds: number;
}

interface BoardSnapshotRequest extends Omit<ExportedBoard, "name"> {
  /** In pixels. */
  readonly maxWidth: number;
  /** Changes with everything that the picture depends on. */
  readonly key: string;
}

/** Access to local design folders, their version history, and the agents and services that work on them. */
export interface DesignBridge {
  readonly recent: Invoke<readonly string[]>;
  readonly choose: Invoke<string | null>;
  readonly reopen: Invoke<string, [folder: string]>;
  /** The result has no entry in `artboards` for the skipped boards. */
  readonly open: Invoke<OpenedDesign, [folder: string, skippedBoards?: readonly string[]]>;
  readonly reveal: Invoke<boolean, [folder: string]>;
  /** Takes a whole tree, or with `revision` what `createBoardSender` makes of it. */
  readonly writeArtboard: Invoke<true, [folder: string, boardId: string, tree: TreeDelta, revision?: BoardRevision]>;
  readonly deleteArtboard: Invoke<true, [folder: string, boardId: string]>;
  /** Keeps the pages and boards that another program added since the last `open`, and reports them to `onChanged`. */
  readonly writeManifest: Invoke<true, [folder: string, manifest: DesignManifest]>;
  readonly writeTokens: Invoke<true, [folder: string, tokens: string]>;
  readonly watch: Invoke<true, [folder: string]>;
  readonly unwatch: Invoke<true>;
  readonly onChanged: Subscribe<DesignChange>;

  readonly pickImage: Invoke<string | null, [folder: string]>;
  readonly saveImage: Invoke<string, [folder: string, name: string, bytes: Uint8Array]>;
  readonly readAsset: Invoke<string, [folder: string, path: string]>;
  readonly readImage: Invoke<string, [folder: string, path: string]>;

  // The members below exist only in a shell that has their service.
  /** Resolves to the https address of a picture that the user picks, or to null if they cancel. */
  readonly uploadImage?: Invoke<string | null>;

  readonly versions?: Invoke<readonly DesignVersion[], [folder: string]>;
  readonly saveVersion?: Invoke<
    DesignVersion | null,
    [folder: string, version: { readonly kind: DesignVersion["kind"]; readonly name?: string }]
  >;
  readonly readVersion?: Invoke<DesignContent, [folder: string, versionId: string]>;

  /** May take half a minute while the engines load. */
  readonly agents?: Invoke<readonly DesignEngineInfo[], [folder: string]>;
  /** Resolves once the turn is under way; a turn that rejects here sends no "done" event. */
  readonly prompt?: Invoke<{ readonly runId: string }, [turn: DesignPromptInput]>;
  /** Resolves to false if the run is unknown or has ended. Otherwise its "done" event follows. */
  readonly stop?: Invoke<boolean, [runId: string]>;
  /** Resolves to whether the response fitted an open request. */
  readonly respond?: Invoke<boolean, [runId: string, requestId: string, choice: PermissionChoice]>;
  readonly onAgent?: Subscribe<DesignAgentEvent>;
  /** The design's turn that runs or has ended unseen, so that a reloaded page can take it over. */
  readonly lastTurn?: Invoke<DesignAgentTurn | null, [folder: string]>;
  /** Call it once the page has received the end of a turn. */
  readonly turnSeen?: Invoke<void, [runId: string]>;
  /** The latest 200 turns of a chat, oldest first; none for a chat that cannot be read back. */
  readonly history?: Invoke<readonly DesignHistoryTurn[], [chat: DesignChatReference]>;
  /** The bot whose connections the agents use. */
  readonly project?: Invoke<{ readonly id: string; readonly name: string } | null>;
  /** Resolves to whether code mode took the bot; `project` reports it soon after. */
  readonly selectProject?: Invoke<boolean, [projectId: string]>;
  readonly openInCode?: Invoke<OpenInCodeResult, [chat: OpenInCodeInput]>;
  /** Null before code mode has rendered. */
  readonly codeScheme?: Invoke<"light" | "dark" | null>;
  readonly toolsConnection?: Invoke<DesignToolsConnection, [folder: string]>;
  readonly resetToolsKey?: Invoke<DesignToolsConnection, [folder: string]>;

  readonly inspirationAvailable?: Invoke<boolean>;
  /** Rejects with a message for the user. */
  readonly inspirationSearch?: Invoke<InspirationResults, [search: InspirationSearch]>;
  readonly inspirationImage?: Invoke<{ readonly data: string; readonly mimeType: string }, [address: string]>;
  /** Takes up to about a minute. Rejects with a message for the user, and resolves to null if the user cancels. */
  readonly importWebsite?: Invoke<WebsiteImport | null, [request: WebsiteImportRequest]>;
  /** Cancels the running import at once. */
  readonly cancelImport?: Invoke<void>;

  /** Resolves to null if the user cancels. */
  readonly exportDesign?: Invoke<ExportedFile | null, [request: PictureExport]>;
  /** Resolves to a small picture of a board as a data URL, and keeps it on disk under the key. */
  readonly boardSnapshot?: Invoke<string | null, [request: BoardSnapshotRequest]>;
  readonly boardSnapshotsCached?: Invoke<Readonly<Record<string, string>>, [folder: string, keys: readonly string[]]>;
  /** Resolves to null if the user cancels. */
  readonly exportVideo?: Invoke<ExportedFile | null, [request: VideoExport]>;
  /** Resolves to whether a video was being recorded. */
  readonly cancelVideo?: Invoke<boolean>;
  /** Progress from 0 to 1. */
  readonly onVideoProgress?: Subscribe<number>;
}
