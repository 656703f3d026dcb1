import type { RuntimeToolPart } from "@shared/runtime/messages";
import { MAX_WRITTEN_LENGTH } from "@/lib/approvals/proposed-change";
import { describeZoravarToolCall } from "./describe-zoravar-call";
import { localServerFromText, mayStartServer } from "./local-server";
import type { ToolDescription } from "./tool-description";
import { fieldsOf, firstText, type ToolInput } from "./tool-input";
import { skillDisplayName, toolDisplayName, visibleConnectorName } from "./tool-names";
import { collapseWhitespace, jsonInputText, SUMMARY_LIMIT, truncateText, workspaceRelativePath } from "./tool-texts";

type ToolState = RuntimeToolPart["state"];

interface Call {
  readonly name: string;
  readonly input: ToolInput;
  readonly state: ToolState;
  /** The file that the call works on, relative to `/workspace`. */
  readonly path: string | undefined;
  readonly showsPages: boolean;
}

type Describe = (call: Call) => ToolDescription;

/** Keyed by normalized tool name: lower case, "_" instead of "-", no server prefix (see `descriptionKeyOf`). */
const DESCRIPTIONS: ReadonlyMap<string, Describe> = new Map([
  ...describeAllAs(["show", "show_user"], describeShow),
  ...describeAllAs(["read"], ({ path }) => ({ label: "Read", summary: path })),
  ...describeAllAs(["write"], describeWrite),
  ...describeAllAs(["edit", "morph_edit", "apply_patch"], ({ path }) => ({ label: "Edited", summary: path })),
  ...describeAllAs(["glob"], ({ input }) => ({ label: "Searched files", summary: firstText(input, "pattern") })),
  ...describeAllAs(["grep"], describeGrep),
  ...describeAllAs(["list"], ({ path }) => ({ label: "Listed", summary: path })),
  ...describeAllAs(["bash"], describeCommand),
  ...describeAllAs(["pty_spawn"], describeTerminal),
  ...describeAllAs(["pty_read", "pty_write", "pty_input", "pty_kill"], ({ input }) => ({
    label: "Terminal",
    summary: firstText(input, "name", "id"),
  })),
  ...describeAllAs(["skill"], ({ input }) => ({
    label: "Skill",
    summary: mapIfDefined(firstText(input, "name", "skill"), skillDisplayName),
    ownSummary: true,
  })),
  ...describeAllAs(["todo_write", "todowrite"], () => ({ label: "Updated plan" })),
  ...describeAllAs(["web_search", "websearch", "image_search"], describeSearch("Searched the web")),
  ...describeAllAs(["x_search"], describeSearch("Searched X")),
  ...describeAllAs(["product_search"], ({ input }) => ({
    label: "Searched products",
    summary: firstText(input, "query", "url"),
  })),
  ...describeAllAs(["web_fetch", "webfetch", "scrape_webpage", "scrapewebpage"], ({ input }) => ({
    label: "Read a page",
    summary: firstText(input, "url"),
  })),
  ...describeAllAs(["question", "ask"], () => ({ label: "Asked" })),
  ...describeAllAs(["zendrel_connectors", "zendrel_connectors_connectors", "connector_list"], () => ({
    label: "Listed connectors",
  })),
  ...describeAllAs(["zendrel_connectors_discover", "zendrel_connector_discover"], ({ input }) => ({
    label: "Discovered connector tools",
    summary: mapIfDefined(firstText(input, "connector", "alias", "query", "app"), visibleConnectorName),
    input: connectorInputText(input),
  })),
  ...describeAllAs(["zendrel_connectors_describe", "zendrel_connector_describe"], ({ input }) => ({
    label: "Read connector docs",
    summary: mapIfDefined(firstText(input, "tool", "action", "connector"), visibleConnectorName),
    input: connectorInputText(input),
  })),
  ...describeAllAs(["zendrel_connectors_call", "zendrel_connector_call"], describeConnectorCall),
  ...describeAllAs(["connector_get", "connector_setup"], ({ input }) => ({
    label: "Set up a connector",
    summary: firstText(input, "connector", "alias", "name"),
  })),
]);

/** Builds the label and summary for a tool call. With `showsPages`, a show call also includes its HTML page. */
export function describeToolCall(name: string, state: ToolState, showsPages = false): ToolDescription {
  const input = state.input ?? {};
  const path = mapIfDefined(firstText(input, "filePath", "file_path", "path"), workspaceRelativePath);
  const describe = DESCRIPTIONS.get(descriptionKeyOf(name)) ?? describeUnknownTool;
  const description = describe({ name, input, state, path: path || undefined, showsPages });
  // Labels use the past tense, which would be wrong for a call that ended without the user's approval.
  return state.status === "error" && state.metadata?.unapproved === true
    ? { ...description, label: "Not approved" }
    : description;
}

function descriptionKeyOf(name: string): string {
  return name
    .toLowerCase()
    .replace(/^mcp__/, "")
    .replace(/^oc[-_]/, "")
    .replaceAll("-", "_");
}

function describeAllAs(names: readonly string[], describe: Describe): [string, Describe][] {
  return names.map((name) => [name, describe]);
}

function describeSearch(label: string): Describe {
  return ({ input }) => ({ label, summary: firstText(input, "query") });
}

function mapIfDefined(text: string | undefined, show: (text: string) => string): string | undefined {
  return text === undefined ? undefined : show(text);
}

function describeShow({ input, state, path, showsPages }: Call): ToolDescription {
  const url = firstText(input, "url");
  return {
    label: "Showed",
    summary: firstText(input, "title") ?? url ?? path,
    local: localServerFromText(url) ?? undefined,
    ...(showsPages && { input: livePageText(input, state) }),
  };
}

/** The HTML page to embed, as JSON. Prefers the runtime's version, which may have images inlined. */
function livePageText(input: ToolInput, state: ToolState): string | undefined {
  const { type, title, content, aspect_ratio, height } = input;
  if (type !== "html" || typeof content !== "string" || content.trim() === "") return undefined;
  const finished = state.metadata?.html;
  return JSON.stringify({
    livePage: true,
    type,
    title,
    content: typeof finished === "string" ? finished : content,
    aspect_ratio,
    ...(typeof height === "number" && { height }),
  });
}

function describeWrite({ input, path }: Call): ToolDescription {
  const content = truncateText(firstText(input, "content") ?? "", MAX_WRITTEN_LENGTH);
  return { label: "Wrote", summary: path, ...(path && { input: `${path}\n\n${content}` }) };
}

function describeGrep({ input, path }: Call): ToolDescription {
  const pattern = firstText(input, "pattern", "query");
  if (!pattern) return { label: "Searched" };
  const quoted = `"${truncateText(pattern, 60)}"`;
  if (!path) return { label: "Searched", summary: quoted };
  return { label: "Searched", wording: { key: "toolDetail.foundIn", values: { pattern: quoted, path } } };
}

/** Matches a call of the platform's CLI, optionally prefixed with `timeout 10`, `env` or NAME=value. */
const PLATFORM_CLI = /^(?:(?:timeout \S+|env|[a-z_]\w*=\S*) )*zendrel (.+)$/i;

function describeCommand({ input, state }: Call): ToolDescription {
  const command = firstText(input, "command") ?? "";
  const line = collapseWhitespace(command);
  const title = collapseWhitespace(state.title ?? "");
  const cliArguments = PLATFORM_CLI.exec(line)?.[1];
  const summary = title && title !== line ? title : (cliArguments ?? line);
  // A server that a connector starts runs elsewhere, for example on the user's own computer.
  const mayServe = !/\bzendrel connectors /i.test(line) && mayStartServer(command);
  return {
    label: cliArguments ? "Used Orvane" : "Ran command",
    summary: truncateText(summary, SUMMARY_LIMIT) || undefined,
    ownSummary: true,
    input: command || undefined,
    local: (mayServe && localServerFromText(command, state.output)) || undefined,
  };
}

function describeTerminal({ input, state }: Call): ToolDescription {
  const command = firstText(input, "command");
  return {
    label: "Started terminal",
    summary: firstText(input, "name", "title") ?? mapIfDefined(command, (text) => truncateText(text, SUMMARY_LIMIT)),
    input: command,
    local: localServerFromText(command, state.output, state.title) ?? undefined,
  };
}

const SCREEN_FILE = /\/workspace\/\.orvane\/screens\/(screen-[\w.-]+\.jpg)/;

/**
 * Describes a connector's call. The user's own computer is also a connector, whose calls are described by their action.
 */
function describeConnectorCall({ input, state }: Call): ToolDescription {
  const connector = mapIfDefined(firstText(input, "connector", "alias"), visibleConnectorName);
  const action = firstText(input, "action", "tool") ?? "";
  if (connector === "my-computer" || /^(?:fs|shell|zoravar)\./.test(action)) {
    const screen = SCREEN_FILE.exec(state.output ?? "")?.[1];
    const description = describeZoravarToolCall(action, fieldsOf(input.args));
    return { ...description, ...(screen && { screen: `/api/computer-screens/${screen}` }) };
  }
  const summary = [connector, action].filter(Boolean).join(" · ");
  return { label: "Used a connector", summary: summary || undefined, input: connectorInputText(input) };
}

function describeUnknownTool({ name, input }: Call): ToolDescription {
  const summaryFields = ["description", "query", "url", "filePath", "file_path", "path", "pattern", "name", "command"];
  const summary = mapIfDefined(firstText(input, ...summaryFields), (text) => truncateText(text, SUMMARY_LIMIT));
  return { label: toolDisplayName(name), summary };
}

/** The call's input as JSON, with the connector's slug replaced by its display name. */
function connectorInputText(input: ToolInput): string | undefined {
  const field = ["connector", "alias"].find((name) => typeof input[name] === "string");
  if (!field) return jsonInputText(input);
  return jsonInputText({ ...input, [field]: visibleConnectorName(String(input[field])) });
}
