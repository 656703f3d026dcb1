import type { MessageTable } from "../en";

export const phone = {} satisfies MessageTable;
