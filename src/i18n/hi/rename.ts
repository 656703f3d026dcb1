import type { MessageTable } from "../en";

export const rename = {} satisfies MessageTable;
