// Import this to go on working when the terminal, or the program that reads the output, has closed.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
