import type { FolderFiles } from "../computer/files/folder-files";
import type { ThreadComputer } from "../computer/thread-computer";
import type { AppConfig, LogLine } from "./app-records";

/** The default output folder of build tools. */
const DEFAULT_OUTPUT = "dist";
const LINE_LENGTH_MAX = 10_000;

export type Log = (type: LogLine["type"], text: string) => void;

export interface Build {
  /** A newly created computer with the app's source in its workspace. */
  readonly computer: ThreadComputer;
  readonly config: AppConfig;
  /** The host folder to create for the site's files. */
  readonly target: string;
  readonly signal: AbortSignal;
  readonly log: Log;
}

/** Runs an app's build command and copies its output. Aborting kills the command and all its children. */
export async function buildSite({ computer, config, target, signal, log }: Build): Promise<void> {
  const { command, out_dir: outputFolder } = config.build ?? {};
  log("event", `Running ${command}`);
  const printed = lineLog(log);
  const environment = Object.fromEntries(Object.entries(config.env).map(([name, value]) => [name, String(value)]));
  const { exitCode } = await computer.run(command ?? "", { environment, signal, onOutput: printed.write });
  printed.end();
  signal.throwIfAborted();
  if (exitCode === null) throw new Error("The build was killed");
  if (exitCode !== 0) throw new Error(`The build failed with exit code ${exitCode}`);
  await computer.sleep();
  const hasDefaultOutput = await computer.files.exists(DEFAULT_OUTPUT);
  await copySite(computer.files, outputFolder ?? (hasDefaultOutput ? DEFAULT_OUTPUT : "."), target, log);
}

/** Copies a folder's files to the host folder from which the site is served. */
export async function copySite(files: FolderFiles, folder: string, target: string, log: Log): Promise<void> {
  const count = await files.copyOut(folder, target);
  if (count === 0) throw new Error("There are no files to serve");
  log("event", `Copied ${count} ${count === 1 ? "file" : "files"}${folder === "." ? "" : ` from ${folder}`}`);
}

/** Returns a function that splits program output into log lines. */
function lineLog(log: Log) {
  const unfinished = { stdout: "", stderr: "" };
  return {
    write(text: string, stream: "stdout" | "stderr") {
      const lines = (unfinished[stream] + text).split(/\r\n|\n|\r/);
      unfinished[stream] = lines.pop()?.slice(0, LINE_LENGTH_MAX) ?? "";
      for (const line of lines) log(stream, line.slice(0, LINE_LENGTH_MAX));
    },
    end() {
      for (const stream of ["stdout", "stderr"] as const) if (unfinished[stream]) log(stream, unfinished[stream]);
    },
  };
}
