import type { MessageTable } from "../en";

export const engineSetup = {} satisfies MessageTable;
