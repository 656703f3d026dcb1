import { isUtf8 } from "node:buffer";
import { readFileSync } from "node:fs";
import { mkdir, readdir, rm } from "node:fs/promises";
import { dirname } from "node:path";
import type { ToolDetail, ToolServers, Workspace } from "@shared/code/daemon-protocol";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";
import { codeBlock } from "@shared/values/code-block";
import { tryParseJson } from "@shared/values/try-parse-json";
import { withoutOverwrittenText } from "@shared/values/without-overwritten-text";
import { z } from "zod";
import { CommandOutput, lastLines, runCommand } from "./command";
import {
  fileText,
  fileVersion,
  readRegularFile,
  requireFolder,
  resolveEntryInFolder,
  resolveInFolder,
  searchFolder,
} from "./folder";
import type { TurnStep } from "./steps";

export interface Tool {
  readonly name: string;
  readonly title: string;
  /** The kind of effect, which determines whether the chat's mode requires permission. */
  readonly effect: "read" | "edit" | "run";
  readonly detail: ToolDetail;
  /** A preview of the change for the permission card. */
  readonly preview?: string;
  /**
   * Returns the version of the file that the tool replaces. If the version changes while a permission request is open,
   * the tool must not run, because it would overwrite what the user has just saved.
   */
  readonly version?: () => Promise<string | undefined>;
  /** A command adds its output to `output` while it runs. */
  run(
    output?: CommandOutput,
  ): Promise<{ readonly summary: string; readonly output?: string; readonly failed?: boolean }>;
}

interface ToolContext {
  readonly workspace: Workspace;
  readonly toolServers: ToolServers;
  readonly signal: AbortSignal;
}

const MAX_SHOWN = 20_000;
const FINISHED_WITH_OTHERS =
  "The command finished, and what it had left running was ended. Without “&”, a program runs until you press Stop.";

const toolReply = z.object({
  result: z.object({ content: z.array(z.object({ text: z.string().optional() })), isError: z.boolean().optional() }),
});

/** Returns the tool call for a step, or undefined if the step needs none. */
export function createToolCall(
  step: TurnStep,
  { workspace: { folder }, toolServers, signal }: ToolContext,
): Tool | undefined {
  switch (step.does) {
    case "run":
      return {
        name: "shell",
        title: `Run ${step.command}`,
        effect: "run",
        detail: { type: "shell", command: step.command },
        async run(output = new CommandOutput()) {
          await requireFolder(folder); // The folder may have moved while the permission request was open.
          const { exitCode, hadOthers } = await runCommand(step.command, folder, signal, output);
          const start = withoutOverwrittenText(output.start);
          const end = lastLines(withoutOverwrittenText(output.end ?? output.start), MAX_SHOWN);
          if (exitCode === 0) {
            // Show the end if the start was mostly a progress bar, of which only the last state remains.
            const shown = output.end && start.length < MAX_SHOWN ? end : start;
            return { summary: withCodeBlock(hadOthers ? FINISHED_WITH_OTHERS : "The command finished.", shown) };
          }
          return { summary: withCodeBlock(`The command failed with exit code ${exitCode}.`, end), failed: true };
        },
      };
    case "read":
      return {
        ...fileToolFields("read", "read", step.path),
        async run() {
          const text = fileText(await readRegularFile(await resolveInFolder(folder, step.path)));
          if (text === undefined) throw new Error("it is no text file");
          return { summary: withCodeBlock("The file holds:", text, "The file is empty.") };
        },
      };
    case "list":
      return {
        ...fileToolFields("list", "read", step.path),
        async run() {
          const entries = await readdir(await resolveInFolder(folder, step.path), { withFileTypes: true });
          const names = entries.map((entry) => entry.name + (entry.isDirectory() ? "/" : ""));
          return { summary: withCodeBlock("The folder holds:", names.sort().join("\n"), "The folder is empty.") };
        },
      };
    case "search":
      return {
        name: "search",
        title: `Search for ${step.text}`,
        effect: "read",
        detail: { type: "search", query: step.text },
        run: async () => ({
          summary: withCodeBlock(
            "I found:",
            (await searchFolder(folder, step.text, signal)).join("\n"),
            "I found nothing.",
          ),
        }),
      };
    case "write":
      return {
        ...fileToolFields("write", "write", step.path),
        preview: truncatePreview(step.text),
        version: () => fileVersion(folder, step.path),
        async run() {
          await requireFolder(folder);
          const file = await resolveInFolder(folder, step.path);
          await mkdir(dirname(file), { recursive: true });
          await replaceFile(file, step.text.endsWith("\n") ? step.text : `${step.text}\n`);
          return { summary: `I wrote \`${step.path}\`.`, output: step.text.slice(0, MAX_SHOWN) };
        },
      };
    case "replace": {
      const preview = `- ${step.from}\n+ ${step.to}`;
      return {
        ...fileToolFields("edit", "edit", step.path),
        preview,
        async run() {
          const file = await resolveInFolder(folder, step.path);
          // Another chat, or the user, may save the file after it was read. Edit the new text then.
          for (let isSaved = false; !isSaved; ) {
            const bytes = await readRegularFile(file);
            if (!isUtf8(bytes)) throw new Error("the file is not in UTF-8, so it was left unchanged");
            const text = bytes.toString("utf8");
            if (!step.from || !text.includes(step.from)) throw new Error(`the file does not contain “${step.from}”`);
            const mayReplace = () => readFileSync(file).equals(bytes);
            isSaved = await replaceFile(file, text.split(step.from).join(step.to), { mayReplace });
          }
          return { summary: `I edited \`${step.path}\`.`, output: preview };
        },
      };
    }
    case "delete":
      return {
        ...fileToolFields("delete", "edit", step.path),
        async run() {
          await rm(await resolveEntryInFolder(folder, step.path), { recursive: true });
          return { summary: `I deleted \`${step.path}\`.` };
        },
      };
    case "call":
      return serverTool(step.tool, step.input, { toolServers, signal });
    default:
      return undefined;
  }
}

function fileToolFields(name: string, type: ToolDetail["type"], filePath: string): Omit<Tool, "run"> {
  const title = `${name[0]?.toUpperCase()}${name.slice(1)} ${filePath}`;
  return { name, title, effect: type === "read" ? "read" : "edit", detail: { type, filePath } };
}

/** Creates a call to a tool of the chat's first tool server, which uses JSON-RPC over HTTP. `input` is JSON. */
export function serverTool(
  tool: string,
  input: string,
  { toolServers, signal }: Pick<ToolContext, "toolServers" | "signal">,
  summarize = (text: string) => withCodeBlock("The tool returned:", text, "The tool finished."),
): Tool | undefined {
  const [first] = Object.entries(toolServers);
  if (!first) return undefined;
  const [serverName, { url, headers }] = first;
  return {
    name: `mcp__${serverName}__${tool}`,
    title: `Use ${tool}`,
    effect: "run",
    detail: { type: "other", input: tryParseJson(input) ?? input },
    async run() {
      const params = { name: tool, arguments: JSON.parse(input) };
      const response = await fetch(url, {
        method: "POST",
        headers: { ...headers, "content-type": "application/json", accept: "application/json, text/event-stream" },
        body: JSON.stringify({ jsonrpc: "2.0", id: 1, method: "tools/call", params }),
        signal,
      });
      const reply = toolReply.safeParse(
        await response.json().catch(ignored("the invalid reply is reported below")),
      ).data;
      if (!reply) throw new Error(`the tool server refused the call (status ${response.status})`);
      const text = reply.result.content.flatMap((part) => part.text ?? []).join("\n");
      return { summary: summarize(text), failed: reply.result.isError };
    },
  };
}

/** Truncates a long text and says so, because the user decides by the preview whether to allow the whole text. */
function truncatePreview(text: string): string {
  return text.length > MAX_SHOWN ? `${text.slice(0, MAX_SHOWN)}\n… (cut; the file is longer)` : text;
}

/** Returns Markdown with a sentence, followed by the text in a code block. */
function withCodeBlock(sentence: string, text: string, whenEmpty = sentence): string {
  if (!text.trim()) return whenEmpty;
  const shown = text.length > MAX_SHOWN ? `${text.slice(0, MAX_SHOWN)}\n…` : text.trimEnd();
  return `${sentence}\n\n${codeBlock(shown)}`;
}
