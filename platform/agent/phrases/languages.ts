import { english } from "./english";
import { german } from "./german";

export const PHRASES = { en: english, de: german } as const;
