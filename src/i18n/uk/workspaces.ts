import type { MessageTable } from "../en";

export const workspaces = {} satisfies MessageTable;
