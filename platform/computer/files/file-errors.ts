import { ComputerError } from "../computer-error";

const REASONS: Readonly<Record<string, readonly [ComputerError["status"], string]>> = {
  ENOENT: [404, "Not found"],
  ENOTDIR: [404, "Not found"],
  EISDIR: [400, "That is a folder"],
  ENXIO: [400, "That is no ordinary file"],
  ELOOP: [400, "That link leads in a circle"],
  ENAMETOOLONG: [400, "That name is too long"],
  EINVAL: [400, "That cannot be done"],
  EEXIST: [409, "Something is there already"],
  ENOTEMPTY: [409, "That folder is not empty"],
  EACCES: [403, "That is not allowed"],
  EPERM: [403, "That is not allowed"],
  ENOSPC: [507, "The disk is full"],
};

/** Runs a file operation and converts its errors to `ComputerError`s that name the path as the user knows it. */
export async function withFileErrors<Result>(path: string, operation: () => Promise<Result>): Promise<Result> {
  try {
    return await operation();
  } catch (error) {
    if (error instanceof ComputerError || !(error instanceof Error)) throw error;
    const [status, reason] = REASONS["code" in error ? String(error.code) : ""] ?? [500, error.message];
    throw new ComputerError(status, `${reason}: ${path}`);
  }
}
