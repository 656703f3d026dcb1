import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";

/** Where the system keeps a key for the person who is signed in to it. */
export interface Keyring {
  /** Nothing when it keeps none yet. Fails when there is no keyring, or it stays locked. */
  read(): Promise<string | undefined>;
  keep(key: string): Promise<void>;
}

const SERVICE = "Orvane Zoravar";
const NOT_FOUND_ON_MAC = 44;

/** Long enough to unlock a keyring. Where its question cannot be shown, nobody would ever answer. */
const ANSWERING_LASTS_MS = 30_000;

export function systemKeyring(): Keyring | null {
  if (process.platform === "darwin") return macKeychain;
  if (process.platform === "win32") return windowsProtection;
  return process.platform === "linux" ? secretService : null;
}

const macKeychain: Keyring = {
  async read() {
    const { code, output, problem } = await run("security", ["find-generic-password", "-s", SERVICE, "-w"]);
    if (code !== 0 && code !== NOT_FOUND_ON_MAC) throw new Error(problem);
    return output || undefined;
  },
  async keep(key) {
    // Through its input, since parameters can be read by other programs.
    const command = `add-generic-password -U -a orvane -s "${SERVICE}" -w "${key}"\n`;
    const { code, problem } = await run("security", ["-i"], command);
    if (code !== 0) throw new Error(problem);
  },
};

const secretService: Keyring = {
  async read() {
    const { code, output, problem } = await run("secret-tool", ["lookup", "application", "orvane"]);
    if (code !== 0 && problem) throw new Error(problem);
    return output || undefined;
  },
  async keep(key) {
    const label = `--label=${SERVICE}`;
    const { code, problem } = await run("secret-tool", ["store", label, "application", "orvane"], key);
    if (code !== 0) throw new Error(problem);
  },
};

/** Windows keeps nothing itself: it encrypts for the person, and the result lies in a file. */
const windowsProtection: Keyring = {
  async read() {
    if (!existsSync(protectedFile())) return undefined;
    const secure = "(Get-Content -LiteralPath $env:ORVANE_FILE | ConvertTo-SecureString)";
    return powershell(`[Net.NetworkCredential]::new('', ${secure}).Password`);
  },
  async keep(key) {
    const secure = "[Console]::In.ReadToEnd() | ConvertTo-SecureString -AsPlainText -Force | ConvertFrom-SecureString";
    await powershell(`${secure} | Set-Content -LiteralPath $env:ORVANE_FILE`, key);
  },
};

function protectedFile(): string {
  return join(process.env.LOCALAPPDATA ?? homedir(), "orvane-key.protected");
}

async function powershell(command: string, input?: string): Promise<string> {
  const parameters = ["-NoProfile", "-NonInteractive", "-Command", command];
  const { code, output, problem } = await run("powershell.exe", parameters, input, { ORVANE_FILE: protectedFile() });
  if (code !== 0) throw new Error(problem);
  return output;
}

interface Outcome {
  readonly code: number | null;
  readonly output: string;
  readonly problem: string;
}

function run(program: string, parameters: string[], input = "", environment: object = {}): Promise<Outcome> {
  return new Promise((resolve, reject) => {
    const env = { ...process.env, ...environment };
    const child = spawn(program, parameters, { env, windowsHide: true, timeout: ANSWERING_LASTS_MS });
    let output = "";
    let problem = "";
    child.stdout.on("data", (text) => (output += text));
    child.stderr.on("data", (text) => (problem += text));
    child.once("error", reject);
    child.once("close", (code, signal) => {
      if (signal) reject(new Error(`${program} did not answer`));
      else resolve({ code, output: output.trim(), problem: problem.trim() });
    });
    child.stdin.on("error", () => {});
    child.stdin.end(input);
  });
}
