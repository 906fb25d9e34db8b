// Starts the game's window.
document.title = 'Zembrick';
