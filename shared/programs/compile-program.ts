import { execFile } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, rename, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { promisify } from "node:util";

const TIMEOUT_MS = 240_000;
const SHOWN_ERROR_OUTPUT = 600;

export class CompileError extends Error {}

interface SwiftProgram {
  readonly name: string;
  /** The program's name in error messages. */
  readonly title: string;
  readonly source: string;
  /** The property list to embed, if the program needs one. */
  readonly info?: string;
  /** The folder for the compiled program. */
  readonly folder: string;
  /** The error message if this Mac has no compiler. */
  readonly withoutCompiler: string;
}

/** Compiles a Swift program for macOS and returns its path. Each version of the source is compiled only once. */
export async function compileSwift(program: SwiftProgram): Promise<string> {
  const { name, title, source, info, folder, withoutCompiler } = program;
  const base = join(folder, `${name}-${digestOf(source, info ?? "")}`);
  if (existsSync(base)) return base;
  await runCompiler("xcode-select", ["-p"]).catch(() => {
    throw new CompileError(withoutCompiler);
  });
  await mkdir(folder, { recursive: true });
  await writeFile(`${base}.swift`, source);
  if (info) await writeFile(`${base}.plist`, info);
  const target = `${process.arch === "arm64" ? "arm64" : "x86_64"}-apple-macos12`;
  const section = ["-sectcreate", "__TEXT", "__info_plist", `${base}.plist`].flatMap((word) => ["-Xlinker", word]);
  return compileToFile(base, title, (output) => [
    "xcrun",
    ["swiftc", "-O", "-target", target, `${base}.swift`, ...(info ? section : []), "-o", output],
  ]);
}

interface CSharpProgram {
  readonly name: string;
  /** The program's name in error messages. */
  readonly title: string;
  readonly source: string;
  /** The folder for the compiled program. */
  readonly folder: string;
  /** The Windows folder, usually `C:\Windows`. */
  readonly systemRoot?: string | undefined;
  /** Returns the paths of additional libraries, given the folder of the .NET Framework. */
  readonly references?: (framework: string) => readonly string[];
  /** Whether the program has no console window. */
  readonly isWindowed?: boolean;
}

/** Like `compileSwift`, but for C# programs on Windows, which includes a compiler. */
export async function compileCSharp(program: CSharpProgram): Promise<string> {
  const { name, title, source, folder, systemRoot = "C:\\Windows", references = () => [], isWindowed } = program;
  const base = join(folder, `${name}-${digestOf(source)}`);
  if (existsSync(`${base}.exe`)) return `${base}.exe`;
  const framework = ["Framework64", "Framework"]
    .map((bits) => join(systemRoot, "Microsoft.NET", bits, "v4.0.30319"))
    .find((found) => existsSync(join(found, "csc.exe")));
  if (!framework) throw new CompileError(`The ${title} needs the compiler of the .NET Framework 4, which is missing.`);
  await mkdir(folder, { recursive: true });
  await writeFile(`${base}.cs`, source);
  const libraries = references(framework).map((file) => `/reference:${file}`);
  const target = `/target:${isWindowed ? "winexe" : "exe"}`;
  return compileToFile(`${base}.exe`, title, (output) => [
    join(framework, "csc.exe"),
    ["/nologo", "/optimize+", target, `/out:${output}`, ...libraries, `${base}.cs`],
  ]);
}

/**
 * Compiles a program under a temporary name, so that an interrupted build never leaves an incomplete file under the
 * final name.
 */
async function compileToFile(
  path: string,
  title: string,
  command: (output: string) => [program: string, args: readonly string[]],
): Promise<string> {
  const output = join(dirname(path), `${process.pid}-${Date.now()}.exe`);
  try {
    await runCompiler(...command(output));
    await rename(output, path);
    return path;
  } catch (error) {
    await rm(output, { force: true });
    const { stderr = "", stdout = "", message } = error as Error & { stdout?: string; stderr?: string };
    const reason = stderr.trim() || stdout.trim() || message;
    throw new CompileError(`The ${title} failed to compile: ${reason.slice(0, SHOWN_ERROR_OUTPUT)}`);
  }
}

function digestOf(...sources: readonly string[]): string {
  const digest = createHash("sha256");
  for (const source of sources) digest.update(source);
  return digest.digest("hex").slice(0, 12);
}

function runCompiler(program: string, args: readonly string[]): Promise<unknown> {
  return promisify(execFile)(program, args, { timeout: TIMEOUT_MS, windowsHide: true });
}
