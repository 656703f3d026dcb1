import type { MessageTable } from "../en";

export const room = {} satisfies MessageTable;
