/** How long the texts of a bot's profile may be. The fields that edit them accept no more. */
export const BOT_FIELD_LIMITS = { name: 100, title: 200, description: 4000, soul: 24_000 } as const;
