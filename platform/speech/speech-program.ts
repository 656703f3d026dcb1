import { spawn } from "node:child_process";
import { constants, setPriority } from "node:os";
import { text } from "node:stream/consumers";
import { SpeechError } from "./speech-error";

const PACKAGES = "pocketsphinx, pocketsphinx-en-us and flite";

interface SpeechProgramOptions {
  /** Aborting kills the process. */
  readonly signal?: AbortSignal | undefined;
  /** Runs the program with the lowest priority. */
  readonly inBackground?: boolean;
}

/** Runs one of the speech programs and returns its standard output. */
export async function runSpeechProgram(
  file: string,
  args: readonly string[],
  { signal, inBackground }: SpeechProgramOptions = {},
): Promise<string> {
  const program = spawn(file, args, { stdio: ["ignore", "pipe", "pipe"], signal, killSignal: "SIGKILL" });
  if (inBackground && program.pid) lowerPriority(program.pid);
  const ended = new Promise<number | null>((resolve, reject) => {
    program.once("error", reject);
    program.once("close", resolve);
  });
  const [code, output, errors] = await Promise.all([ended, text(program.stdout), text(program.stderr)]).catch(
    (error: NodeJS.ErrnoException) => {
      throw error.code === "ENOENT" ? missingPrograms() : error;
    },
  );
  if (code === 0) return output;
  if (errors.includes("Acoustic model definition is not specified")) throw missingPrograms();
  throw new Error(`${file} failed with code ${code}: ${errors.trim().slice(-500)}`);
}

function lowerPriority(pid: number): void {
  try {
    setPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL);
  } catch {} // The process has already ended.
}

function missingPrograms(): SpeechError {
  return new SpeechError(
    "unavailable",
    `The local platform needs the programs ${PACKAGES} for speech. Install them, then try again.`,
  );
}
