import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "Ідеї для налаштування",
  "botSetup.optional": "Необов’язкові способи налаштувати цього бота. Спілкуватися можна вже зараз.",
  "botSetup.withBot": "Налаштувати разом із ботом",
  "botSetup.help": "Він поставить кілька запитань і допоможе з налаштуванням.",
} satisfies MessageTable;
