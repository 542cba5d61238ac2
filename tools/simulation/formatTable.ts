type Row = readonly (string | number)[];

/** Lines of text with the first column aligned left and the others right. */
export function formatTable(header: Row, rows: readonly Row[]): string[] {
  const cells = [header, ...rows].map(row => row.map(String));
  const widths = header.map((_, column) => Math.max(...cells.map(row => row[column].length)));
  return cells.map(row =>
    row
      .map((cell, column) => (column === 0 ? cell.padEnd(widths[0]) : cell.padStart(widths[column])))
      .join('  '),
  );
}
