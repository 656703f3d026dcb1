import type { MessageTable } from "../en";

export const presence = {} satisfies MessageTable;
