/** Tracks threads that are being created, so that actions for them can wait for their id. */
export interface NewThreads {
  /** Registers the creation of a bot's thread until it settles, and passes on its result or error. */
  trackThreadCreation<Created extends { readonly threadId: string }>(
    botId: string,
    creation: Promise<Created>,
  ): Promise<Created>;
  /** Returns `threadId` or, if that is empty, the id of the thread being created for the bot, if any. */
  resolveThreadId(botId: string, threadId: string | undefined): Promise<string | undefined>;
}

export function createNewThreads(): NewThreads {
  const threads = new Map<string, Promise<{ readonly threadId: string }>>();
  return {
    async trackThreadCreation(botId, creation) {
      threads.set(botId, creation);
      try {
        return await creation;
      } finally {
        threads.delete(botId);
      }
    },
    async resolveThreadId(botId, threadId) {
      return threadId || (await threads.get(botId))?.threadId;
    },
  };
}
