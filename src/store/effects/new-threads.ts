/** The threads that are being made. Whatever is meant for one meanwhile waits for its id. */
export interface NewThreads {
  /** Remembers a bot's new thread until it is there. Fails as the making does. */
  awaitThread<Made extends { readonly threadId: string }>(botId: string, making: Promise<Made>): Promise<Made>;
  /** The id of a thread; without one, that of the thread being made for the bot, if any. */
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
