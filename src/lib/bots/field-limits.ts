/** Maximum lengths of a bot's profile fields, enforced by their inputs. */
export const BOT_FIELD_LIMITS = { name: 100, title: 200, description: 4000, soul: 24_000 } as const;
