let defaultModel: string | null = null;

/** The account's default model, used by bots that set none; null until known. */
export function getDefaultModel(): string | null {
  return defaultModel;
}

export function setDefaultModel(model: string | null): void {
  defaultModel = model;
}
