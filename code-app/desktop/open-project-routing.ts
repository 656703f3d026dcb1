import { statSync } from "node:fs";
import { isAbsolute } from "node:path";

export function isExistingAbsoluteDirectory(path: string): boolean {
  try {
    return isAbsolute(path) && statSync(path).isDirectory();
  } catch {
    return false;
  }
}
