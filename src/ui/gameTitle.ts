/** The name of the game, as the title picture and the page show it. */
export const GAME_TITLE = 'Vorelune2';
