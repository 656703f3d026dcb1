import type { MessageTable } from "../en";

export const today = {} satisfies MessageTable;
