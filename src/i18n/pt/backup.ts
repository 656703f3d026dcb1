import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "Um backup deste espaço de trabalho protegido por senha: bots, conversas, instruções, arquivos locais e configurações não secretas. Os rascunhos e as preferências deste navegador são incluídos.",
  "backup.excluded":
    "As credenciais e conexões de contas salvas não são incluídas: reconecte suas contas no outro computador. As credenciais que já estão lá não mudam. Os logins de ferramentas externas de linha de comando e os discos de computadores virtuais remotos também não são incluídos.",
  "backup.privacy":
    "Chats, rascunhos e arquivos do usuário não têm dados sensíveis ocultados automaticamente e podem conter segredos colados. Mantenha este backup em um lugar privado e guarde bem a senha dele; ela não pode ser recuperada.",
  "backup.export": "Exportar backup completo",
  "backup.passwordHint":
    "Use uma senha com pelo menos 12 caracteres. Você vai precisar dela para importar este backup.",
  "backup.exportPassword": "Senha do backup",
  "backup.confirmPassword": "Confirmar senha do backup",
  "backup.exporting": "Criando backup criptografado…",
  "backup.downloadAgain": "Baixar {filename}",
  "backup.import": "Importar backup",
  "backup.importHint":
    "Escolha um arquivo .vymbackup criptografado e valide-o antes de mudar qualquer coisa. Os backups aceitam até 10 GB de dados do espaço de trabalho. Backups de equipe antigos e templates compartilháveis ainda podem ser importados em Receitas.",
  "backup.file": "Arquivo de backup",
  "backup.importPassword": "Senha deste backup",
  "backup.validate": "Validar backup",
  "backup.validating": "Validando backup…",
  "backup.preview": "Backup validado",
  "backup.date": "Criado em",
  "backup.version": "Versão do app",
  "backup.bots": "Bots",
  "backup.groups": "Grupos",
  "backup.threads": "Conversas",
  "backup.messages": "Mensagens",
  "backup.files": "Arquivos",
  "backup.bytes": "Bytes sem compactação",
  "backup.exclusions": "Não incluído",
  "backup.replaceWarning":
    "Isso substitui o espaço de trabalho atual; não combina os dois. Um backup de segurança recuperável do espaço de trabalho atual é guardado antes da substituição. É necessário reiniciar.",
  "backup.trustWarning":
    "Restaure somente backups em que você confia: instruções, habilidades e permissões dos bots também são restauradas. Reconecte as contas conforme necessário. Rotinas, webhooks e chamadas da agenda chegam pausados; o trabalho pendente não é retomado.",
  "backup.confirmReplace": "Digite REPLACE para confirmar",
  "backup.replace": "Substituir espaço de trabalho",
  "backup.restoring": "Preparando a substituição…",
  "backup.restart":
    "O backup está pronto para ser restaurado. Encerre o Orvane Zoravar por completo e abra-o novamente para concluir. Em um servidor próprio, reinicie o processo do servidor e recarregue este navegador. Não basta fechar esta janela.",
  "backup.recovering": "Restaurando os rascunhos e as preferências salvos deste navegador…",
  "backup.skipDrafts": "Continuar sem restaurar os rascunhos",
  "backup.skipDraftsHint":
    "Mantém os rascunhos e as preferências atuais deste navegador. Isso não desfaz a restauração do espaço de trabalho.",
  "backup.serverBusy": "Já há uma operação de backup do espaço de trabalho em andamento.",
  "backup.checkStatus": "Verificando a disponibilidade do backup…",
} satisfies MessageTable;
