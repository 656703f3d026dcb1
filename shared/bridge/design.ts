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
  /** The folder's real path, with symlinks resolved. */
  readonly folder: string;
  readonly name: string;
  /**
   * Changes that other programs made to boards' HTML pages since the editor last read those boards, by board id. If the
   * editor holds unsaved state of such a board, it must apply the change to that state; otherwise its next save would
   * undo the change.
   */
  readonly boardEdits?: Readonly<Record<string, BoardEdit>>;
}

/**
 * The content of a design. Use `Object.hasOwn` to look up boards in its records: a board's id may be a name like
 * "constructor".
 */
export interface DesignContent {
  readonly manifest: DesignManifest;
  /** Each board's tree; null for a board whose file is missing or broken. */
  readonly artboards: Readonly<Record<string, DesignNode | null>>;
  /** For each board whose tree is null, the error message. */
  readonly errors: Readonly<Record<string, string>>;
  /** Boards whose files have missing or duplicate layer ids. Their layers got new ids when the files were read. */
  readonly boardsWithNewIds?: readonly string[];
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

/** A board or layer to export, as a standalone HTML page. Its images may be `assets/…` sources. */
interface ExportedBoard {
  readonly folder: string;
  /** The name of the board or layer, from which the default file name is derived. */
  readonly name: string;
  readonly html: string;
  /** The width and height are in CSS pixels. */
  readonly width: number;
  readonly height: number;
}

export interface ExportedFile {
  /** The path of the saved file. */
  readonly file: string;
  /** What the file lacks: names of images that could not be loaded, and effects that its format does not support. */
  readonly missing: readonly string[];
}

export interface PictureExport extends ExportedBoard {
  readonly format: "png" | "svg" | "pdf";
  /** Pixels per CSS pixel of a PNG: 1, 2 or 3. */
  readonly scale: number;
  /** SVG markup, which is saved instead of the HTML if the format is "svg". */
  readonly svg?: string;
}

interface VideoExport extends ExportedBoard {
  /** The length of the recording: 3, 5 or 10 seconds. */
  readonly seconds: number;
}

interface BoardSnapshotRequest extends Omit<ExportedBoard, "name"> {
  /** The maximum width of the picture, in pixels. */
  readonly maxWidth: number;
  /** The cache key. It must change with everything that affects the picture. */
  readonly key: string;
}

/** Access to local design folders, their version history, and the agents and services that work on them. */
export interface DesignBridge {
  readonly recent: Invoke<readonly string[]>;
  readonly choose: Invoke<string | null>;
  readonly reopen: Invoke<string, [folder: string]>;
  /** Loads a design. For skipped boards, `artboards` has no entry. */
  readonly open: Invoke<OpenedDesign, [folder: string, skippedBoards?: readonly string[]]>;
  readonly reveal: Invoke<boolean, [folder: string]>;
  /** Saves a board: either its whole tree or, with `revision`, a message from `createBoardSender`. */
  readonly writeArtboard: Invoke<true, [folder: string, boardId: string, tree: TreeDelta, revision?: BoardRevision]>;
  readonly deleteArtboard: Invoke<true, [folder: string, boardId: string]>;
  /**
   * Saves the manifest. Pages and boards that another program added since the last `open` are kept, and reported to
   * `onChanged`.
   */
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

  /** Lists the engines that can work on the design. This may take half a minute while they load. */
  readonly agents?: Invoke<readonly DesignEngineInfo[], [folder: string]>;
  /** Starts a turn of an agent and resolves once it is running. If this rejects, no "done" event follows. */
  readonly prompt?: Invoke<{ readonly runId: string }, [turn: DesignPromptInput]>;
  /** Stops a run. Resolves to false if the run is unknown or has ended; otherwise its "done" event follows. */
  readonly stop?: Invoke<boolean, [runId: string]>;
  /** Answers a permission request of the agent. Resolves to false if the choice does not fit an open request. */
  readonly respond?: Invoke<boolean, [runId: string, requestId: string, choice: PermissionChoice]>;
  readonly onAgent?: Subscribe<DesignAgentEvent>;
  /**
   * Returns the design's turn that is running, or that ended before any page showed its end, so that a reloaded page
   * can continue it.
   */
  readonly lastTurn?: Invoke<DesignAgentTurn | null, [folder: string]>;
  /** Marks a turn as shown to its end. Call it once the page has received the "done" event. */
  readonly turnSeen?: Invoke<void, [runId: string]>;
  /** Returns the latest 200 turns of a chat, oldest first; empty if the chat's history is not available. */
  readonly history?: Invoke<readonly DesignHistoryTurn[], [chat: DesignChatReference]>;
  /** Returns the bot whose connections the agents use. */
  readonly project?: Invoke<{ readonly id: string; readonly name: string } | null>;
  /**
   * Selects the bot whose connections the agents use. Resolves to false if code mode did not accept it; `project`
   * returns the new bot only a moment later.
   */
  readonly selectProject?: Invoke<boolean, [projectId: string]>;
  readonly openInCode?: Invoke<OpenInCodeResult, [chat: OpenInCodeInput]>;
  /** Returns the colour scheme of code mode; null until code mode has rendered. */
  readonly codeScheme?: Invoke<"light" | "dark" | null>;
  readonly toolsConnection?: Invoke<DesignToolsConnection, [folder: string]>;
  readonly resetToolsKey?: Invoke<DesignToolsConnection, [folder: string]>;

  readonly inspirationAvailable?: Invoke<boolean>;
  /** Searches design examples. Rejects with a message for the user. */
  readonly inspirationSearch?: Invoke<InspirationResults, [search: InspirationSearch]>;
  readonly inspirationImage?: Invoke<{ readonly data: string; readonly mimeType: string }, [address: string]>;
  /**
   * Imports a web page as a board, which takes up to about a minute. Rejects with a message for the user, and resolves
   * to null if the user cancels.
   */
  readonly importWebsite?: Invoke<WebsiteImport | null, [request: WebsiteImportRequest]>;
  /** Cancels the running website import at once. */
  readonly cancelImport?: Invoke<void>;

  /** Exports a board as a file that the user names in a dialog; resolves to null if they cancel. */
  readonly exportDesign?: Invoke<ExportedFile | null, [request: PictureExport]>;
  /** Renders a small picture of a board and returns it as a data URL. Pictures are cached on disk by their key. */
  readonly boardSnapshot?: Invoke<string | null, [request: BoardSnapshotRequest]>;
  readonly boardSnapshotsCached?: Invoke<Readonly<Record<string, string>>, [folder: string, keys: readonly string[]]>;
  /** Records a board's animations as a video; resolves to null if the user cancels. */
  readonly exportVideo?: Invoke<ExportedFile | null, [request: VideoExport]>;
  /** Cancels the recording; resolves to false if none was running. */
  readonly cancelVideo?: Invoke<boolean>;
  /** Delivers the progress of the recording, from 0 to 1. */
  readonly onVideoProgress?: Subscribe<number>;
}
