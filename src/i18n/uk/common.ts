import type { MessageTable } from "../en";

export const common = {} satisfies MessageTable;
