import { Problem } from "../problem";

const REASONS: Readonly<Record<string, readonly [Problem["status"], string]>> = {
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
export async function inWords<Result>(path: string, operation: () => Promise<Result>): Promise<Result> {
  try {
    return await operation();
  } catch (problem) {
    if (problem instanceof Problem || !(problem instanceof Error)) throw problem;
    const [status, reason] = REASONS["code" in problem ? String(problem.code) : ""] ?? [500, problem.message];
    throw new Problem(status, `${reason}: ${path}`);
  }
}
