import type { MessageTable } from "../en";

export const botSetup = {} satisfies MessageTable;
