import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "Показати екран",
  "steer.status": "Як справи?",
  "steer.pause": "Пауза після цього кроку",
  "steer.screen.say": "Покажіть, що зараз на екрані (зробіть знімок екрана), а потім продовжуйте.",
  "steer.status.say": "Повідомте одним рядком, на якому ви етапі, і продовжуйте.",
  "steer.pause.say":
    "Завершіть поточний крок і зробіть паузу: повідомте, на якому ви етапі, і зачекайте на мене, перш ніж продовжувати.",
} satisfies MessageTable;
