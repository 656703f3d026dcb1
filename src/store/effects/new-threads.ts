/** Tracks threads that are being created, so that actions for them can wait for their id. */
export interface NewThreads {
  /** Registers the creation of a bot's thread until it settles, and passes on its result or error. */
  awaitThread<Made extends { readonly threadId: string }>(botId: string, making: Promise<Made>): Promise<Made>;
  /** Returns `threadId` or, if that is empty, the id of the thread being created for the bot, if any. */
  threadToReach(botId: string, threadId: string | undefined): Promise<string | undefined>;
}

export function createNewThreads(): NewThreads {
  const threads = new Map<string, Promise<{ readonly threadId: string }>>();
  return {
    async awaitThread(botId, making) {
      threads.set(botId, making);
      try {
        return await making;
      } finally {
        threads.delete(botId);
      }
    },
    async threadToReach(botId, threadId) {
      return threadId || (await threads.get(botId))?.threadId;
    },
  };
}
