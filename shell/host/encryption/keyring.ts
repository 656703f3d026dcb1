import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";

/** The operating system's per-user storage for the encryption key. */
export interface Keyring {
  /** Resolves to undefined if no key is stored yet. Rejects if the keyring is missing or stays locked. */
  read(): Promise<string | undefined>;
  store(key: string): Promise<void>;
}

const SERVICE = "Orvane Zoravar";
const NOT_FOUND_ON_MAC = 44;

/**
 * Long enough for the user to unlock a keyring. Without a timeout, a prompt that cannot be shown would hang forever.
 */
const KEYRING_TIMEOUT_MS = 30_000;

export function systemKeyring(): Keyring | null {
  if (process.platform === "darwin") return macKeychain;
  if (process.platform === "win32") return windowsProtection;
  return process.platform === "linux" ? secretService : null;
}

const macKeychain: Keyring = {
  async read() {
    const { code, output, error } = await run("security", ["find-generic-password", "-s", SERVICE, "-w"]);
    if (code !== 0 && code !== NOT_FOUND_ON_MAC) throw new Error(error);
    return output || undefined;
  },
  async store(key) {
    // Pass the key on stdin, because other programs can read command-line arguments.
    const command = `add-generic-password -U -a orvane -s "${SERVICE}" -w "${key}"\n`;
    const { code, error } = await run("security", ["-i"], command);
    if (code !== 0) throw new Error(error);
  },
};

const secretService: Keyring = {
  async read() {
    const { code, output, error } = await run("secret-tool", ["lookup", "application", "orvane"]);
    if (code !== 0 && error) throw new Error(error);
    if (output) return output;
    // A lookup can find nothing because the user has dismissed the prompt to unlock the keyring. A search also finds
    // locked keys.
    const search = await run("secret-tool", ["search", "application", "orvane"]);
    // For each key that it finds, secret-tool prints the attributes to the standard error output.
    if (search.output) throw new Error("it is locked");
    if (search.code !== 0 && search.error) throw new Error(search.error);
    return undefined;
  },
  async store(key) {
    const label = `--label=${SERVICE}`;
    const { code, error } = await run("secret-tool", ["store", label, "application", "orvane"], key);
    if (code !== 0) throw new Error(error);
  },
};

/** Windows only encrypts the key for the current user; the encrypted key is stored in a file. */
const windowsProtection: Keyring = {
  async read() {
    if (!existsSync(protectedFile())) return undefined;
    const secure = "(Get-Content -LiteralPath $env:ORVANE_FILE | ConvertTo-SecureString)";
    return powershell(`[Net.NetworkCredential]::new('', ${secure}).Password`);
  },
  async store(key) {
    const secure = "[Console]::In.ReadToEnd() | ConvertTo-SecureString -AsPlainText -Force | ConvertFrom-SecureString";
    await powershell(`${secure} | Set-Content -LiteralPath $env:ORVANE_FILE`, key);
  },
};

function protectedFile(): string {
  return join(process.env.LOCALAPPDATA ?? homedir(), "orvane-key.protected");
}

async function powershell(command: string, input?: string): Promise<string> {
  const parameters = ["-NoProfile", "-NonInteractive", "-Command", command];
  const { code, output, error } = await run("powershell.exe", parameters, input, { ORVANE_FILE: protectedFile() });
  if (code !== 0) throw new Error(error);
  return output;
}

interface Outcome {
  readonly code: number | null;
  readonly output: string;
  readonly error: string;
}

function run(program: string, parameters: string[], input = "", environment: object = {}): Promise<Outcome> {
  return new Promise((resolve, reject) => {
    const env = { ...process.env, ...environment };
    const child = spawn(program, parameters, { env, windowsHide: true, timeout: KEYRING_TIMEOUT_MS });
    let output = "";
    let error = "";
    child.stdout.on("data", (text) => (output += text));
    child.stderr.on("data", (text) => (error += text));
    child.once("error", reject);
    child.once("close", (code, signal) => {
      if (signal) reject(new Error(`${program} did not answer`));
      else resolve({ code, output: output.trim(), error: error.trim() });
    });
    child.stdin.on("error", () => {});
    child.stdin.end(input);
  });
}
