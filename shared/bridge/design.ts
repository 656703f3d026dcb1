type Ask<Answer, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Answer>;
type Subscribe<Payload> = (listener: (payload: Payload) => void) => () => void;

/** A design loaded from its folder. The content is unvalidated; the consumer must parse it. */
export interface OpenedDesign extends DesignContent {
  /** The real path, with symlinks resolved. */
  readonly folder: string;
  readonly name: string;
}

export interface DesignContent {
  readonly manifest: unknown;
  /** Each board's tree; null for a board whose file is missing or broken. */
  readonly artboards: Readonly<Record<string, unknown>>;
  readonly errors: Readonly<Record<string, string>>;
  readonly tokens: string;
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

interface ToolsConnection {
  readonly name: string;
  readonly url: string;
  readonly key: string;
}

/** Access to local design folders, their version history, and the agents and services that work on them. */
export interface DesignBridge {
  readonly recent: Ask<readonly string[]>;
  readonly choose: Ask<string | null>;
  readonly reopen: Ask<string, [folder: string]>;
  readonly open: Ask<OpenedDesign, [folder: string]>;
  readonly reveal: Ask<boolean, [folder: string]>;
  readonly writeArtboard: Ask<true, [folder: string, boardId: string, tree: unknown]>;
  readonly deleteArtboard: Ask<true, [folder: string, boardId: string]>;
  readonly writeManifest: Ask<true, [folder: string, manifest: unknown]>;
  readonly writeTokens: Ask<true, [folder: string, tokens: string]>;
  readonly watch: Ask<true, [folder: string]>;
  readonly unwatch: Ask<true>;
  /** Delivers the files that another program changed, as paths relative to the design folder. */
  readonly onChanged: Subscribe<{ readonly folder: string; readonly files: readonly string[] }>;

  readonly pickImage: Ask<string | null, [folder: string]>;
  readonly saveImage: Ask<string, [folder: string, name: string, bytes: Uint8Array]>;
  readonly readAsset: Ask<string, [folder: string, path: string]>;
  readonly readImage: Ask<string, [folder: string, path: string]>;
  readonly uploadImage: Ask<string | null>;

  readonly versions: Ask<readonly DesignVersion[], [folder: string]>;
  readonly saveVersion: Ask<
    DesignVersion | null,
    [folder: string, version: { readonly kind: DesignVersion["kind"]; readonly name?: string }]
  >;
  readonly readVersion: Ask<DesignContent, [folder: string, versionId: string]>;

  readonly agents: Ask<
    readonly { readonly id: string; readonly label: string; readonly models: unknown }[],
    [folder: string]
  >;
  readonly prompt: Ask<{ readonly runId: string }, [turn: object]>;
  readonly stop: Ask<boolean, [runId: string]>;
  readonly respond: Ask<boolean, [runId: string, requestId: string, choice: unknown]>;
  readonly onAgent: Subscribe<unknown>;
  readonly history: Ask<
    readonly unknown[],
    [chat: { readonly folder: string; readonly sessionId: string; readonly engine?: string }]
  >;
  readonly project: Ask<{ readonly id: string; readonly name: string } | null>;
  readonly selectProject: Ask<boolean, [projectId: string]>;
  readonly openInCode: Ask<unknown, [chat: object]>;
  readonly codeScheme: Ask<"light" | "dark" | null>;
  readonly toolsConnection: Ask<ToolsConnection, [folder: string]>;
  readonly resetToolsKey: Ask<ToolsConnection, [folder: string]>;

  readonly inspirationAvailable: Ask<boolean>;
  readonly inspirationSearch: Ask<unknown, [search: object]>;
  readonly inspirationImage: Ask<{ readonly data: string; readonly mimeType: string }, [address: string]>;
  readonly importWebsite: Ask<unknown, [page: { readonly url: string; readonly device?: string }]>;

  readonly exportDesign: Ask<string | null, [request: object]>;
  readonly boardSnapshot: Ask<string | null, [request: object]>;
  readonly boardSnapshotsCached: Ask<Readonly<Record<string, string>>, [folder: string, keys: readonly string[]]>;
  readonly exportVideo: Ask<string | null, [request: object]>;
  readonly cancelVideo: Ask<boolean>;
  /** Progress from 0 to 1. */
  readonly onVideoProgress: Subscribe<number>;
}
