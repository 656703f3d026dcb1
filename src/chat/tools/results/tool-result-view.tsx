import { isRecord } from "@shared/values/is-record";
import type { ReactElement } from "react";
import type { ToolCall } from "@/lib/records/tool-call";
import { type ConnectorCall, connectorCallOf } from "@/lib/tools/connector-call";
import { jsonRecordOf, textOrUndefined } from "@/lib/tools/json-text";
import { parseSearchResults } from "@/lib/tools/search-results";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { FileToolView } from "./file-tool-view";
import { FolderToolView } from "./folder-tool-view";
import type { JsonResult } from "./json-result";
import { jsonResultOf } from "./json-result";
import { readListing } from "./listing";
import { PageToolView } from "./page-tool-view";
import { ResultFrame } from "./result-frame";
import { SearchToolView } from "./search-tool-view";
import { TerminalToolView } from "./terminal-tool-view";
import { ToolValueTree } from "./tool-value-tree";

/** A formatted view of a finished call's result, or undefined if none fits and the raw output should be shown. */
export function toolResultView(call: ToolCall): ReactElement | undefined {
  if (call.ok === undefined) return undefined;
  try {
    const connectorCall = connectorCallOf(call);
    return connectorCall ? connectorView(connectorCall, call) : viewByName(call);
  } catch {
    return undefined; // tool output can have any shape
  }
}

function connectorView({ action, args, result, hasFailed }: ConnectorCall, call: ToolCall): ReactElement | undefined {
  if (hasFailed) return jsonView(call);
  const path = textOrUndefined(args.path) ?? "";
  if (action === "fs.list" && Array.isArray(result.entries)) {
    const entries = result.entries.filter(isRecord).flatMap(({ name, isDirectory }) => {
      const shownName = textOrUndefined(name);
      return shownName ? { name: shownName, isFolder: isDirectory === true } : [];
    });
    return <FolderToolView path={path} entries={entries} />;
  }
  if (action === "fs.read" && typeof result.content === "string" && result.encoding !== "base64") {
    return <FileToolView path={path} lines={result.content.replace(/\n$/, "").split("\n")} verb="read" />;
  }
  if (action === "fs.write") {
    return <FileToolView path={path} lines={textOrUndefined(args.content)?.split("\n") ?? []} verb="wrote" />;
  }
  return jsonView(call);
}

function viewByName(call: ToolCall): ReactElement | undefined {
  const { input, output, summary, ok } = call;
  const name = normalizedToolName(call.name);
  if (name === "bash")
    return input ? <TerminalToolView command={input} output={output ?? ""} failed={!ok} /> : undefined;
  // The output of a failed call is an error message, not a file, folder or page.
  if (!ok) return jsonView(call);
  switch (name) {
    case "list":
      return output ? <FolderToolView path={listedPath(input, output)} entries={readListing(output)} /> : undefined;
    case "read": {
      if (!output) return undefined;
      const given = jsonRecordOf(input);
      const path = textOrUndefined(given?.filePath) ?? textOrUndefined(given?.file_path) ?? summary ?? "";
      return <FileToolView path={path} lines={readFileLines(output)} verb="read" />;
    }
    case "write": {
      if (!input) return undefined;
      const [path = "", ...content] = input.split("\n\n");
      return <FileToolView path={path} lines={content.join("\n\n").split("\n")} verb="wrote" />;
    }
    case "web_search":
    case "websearch": {
      if (!output) return undefined;
      const search = parseSearchResults(call);
      return search.results.length > 0 || search.answer ? <SearchToolView {...search} /> : undefined;
    }
    case "web_fetch":
    case "webfetch":
    case "scrape_webpage":
    case "scrapewebpage":
      return summary ? <PageToolView url={summary} /> : undefined;
    default:
      return jsonView(call);
  }
}

/**
 * The path of the listed folder. The input names the workspace root as "."; its real path is on the output's first
 * line.
 */
function listedPath(input: string | undefined, output: string): string {
  const path = textOrUndefined(jsonRecordOf(input)?.path);
  return path && path !== "." ? path : (output.split("\n", 1)[0] ?? "").trim();
}

function jsonView(call: ToolCall): ReactElement | undefined {
  const result = jsonResultOf(call);
  return result && <AutoToolView {...result} />;
}

/** The fallback view for the JSON result of any tool. */
function AutoToolView({ value, error }: JsonResult) {
  return (
    <ResultFrame testId="tool-view-auto" className="grid gap-2.5 p-3">
      {error && <p className="wrap-break-word rounded-md bg-danger-tint px-3 py-2">{error}</p>}
      {value !== null && <ToolValueTree value={value} />}
    </ResultFrame>
  );
}

/** The lines in the read tool's output, without its <file> tags and line numbers. */
function readFileLines(output: string): readonly string[] {
  const text = output.replace(/^<file>\n/, "").replace(/\n?<\/file>.*$/s, "");
  return text.split("\n").map((line) => line.replace(/^\s*\d{1,6}\| ?/, ""));
}
