import type { MessageTable } from "../en";

export const voice = {} satisfies MessageTable;
