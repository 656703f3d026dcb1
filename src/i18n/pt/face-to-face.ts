import type { MessageTable } from "../en";

export const faceToFace = {} satisfies MessageTable;
