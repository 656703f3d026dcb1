import type { MessageTable } from "../en";

export const botAccess = {} satisfies MessageTable;
