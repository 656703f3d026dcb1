import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Deja que termine este turno primero",
  "ruleNote.undoHint": "Pide al bot que deje esto como estaba",
  "ruleNote.undoSent": "Se pidió deshacerlo",
  "ruleNote.refused": "Has dicho que no, así que {name} se ha detenido aquí",
  "ruleNote.blocked": "Bloqueado por tus reglas: {action}. {name} se ha detenido aquí",
  "ruleNote.carryOn": "Envía un mensaje para seguir de otra manera.",
  "ruleNote.modelGone": "{model} no se ha podido usar aquí, así que este hilo vuelve al modelo de {name}",
  "ruleNote.sendAgain": "Envía el mensaje de nuevo para continuar.",
  "ruleNote.action.delete": "Eliminar algo",
  "ruleNote.action.send": "Enviar algo",
  "ruleNote.action.run": "Ejecutar un comando",
  "ruleNote.action.computer": "Usar tu ordenador",
  "ruleNote.action.self": "Cambiar su propia configuración",
  "ruleNote.action.edit": "Cambiar un archivo",
  "ruleNote.action.web": "Abrir una página web",
} satisfies MessageTable;
