let defaultModel: string | null = null;

/** The model of the account, for bots that name none; null while it is not known. */
export function getDefaultModel(): string | null {
  return defaultModel;
}

export function setDefaultModel(model: string | null): void {
  defaultModel = model;
}
