import type { MessageTable } from "../en";

export const mcp = {} satisfies MessageTable;
