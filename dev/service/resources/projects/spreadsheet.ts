/*
 * Builds a minimal XLSX package in memory: five XML parts packed by zip into one buffer. The rows
 * are first turned into sheet markup, then the content types, the two relationship parts, the
 * workbook and the sheet are written around it. Paths, relationship ids and content types have to
 * agree across the parts, or a reader cannot get from the package root to the sheet.
 */
import { escapeMarkup } from '../../../common/markup.ts';
import { zip } from '../../../common/zip.ts';

const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const relations = 'http://schemas.openxmlformats.org/package/2006/relationships';
const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const spreadsheetType = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** An XLSX workbook with one sheet of texts. */
export function spreadsheet(name: string, rows: (string | number | null)[][]): Buffer {
  // Every value is written as inline text, so no shared strings part is needed and the number 5
  // arrives as the text "5". Null becomes an empty cell, which keeps later values in their column
  // because cells carry no reference of their own.
  const cell = (value: string | number | null) =>
    `<c t="inlineStr"><is><t xml:space="preserve">${escapeMarkup(String(value ?? ''))}</t></is></c>`;
  const lines = rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('');
  const part = (path: string, kind: string) =>
    `<Override PartName="/xl/${path}.xml" ContentType="${spreadsheetType}.${kind}+xml"/>`;
  return zip({
    '[Content_Types].xml': xml(
      `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
        <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
        ${part('workbook', 'sheet.main')}${part('sheet', 'worksheet')}</Types>`,
    ),
    '_rels/.rels': relation('officeDocument', 'xl/workbook.xml'),
    'xl/_rels/workbook.xml.rels': relation('worksheet', 'sheet.xml'),
    'xl/workbook.xml': xml(
      `<workbook xmlns="${main}" xmlns:r="${office}"><sheets>
        <sheet name="${escapeMarkup(name)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    ),
    'xl/sheet.xml': xml(`<worksheet xmlns="${main}"><sheetData>${lines}</sheetData></worksheet>`),
  });
}

/**
 * The id is fixed, so a relationship part holds exactly one entry, and the workbook's r:id="rId1"
 * depends on it.
 */
function relation(type: string, target: string): string {
  const item = `<Relationship Id="rId1" Type="${office}/${type}" Target="${target}"/>`;
  return xml(`<Relationships xmlns="${relations}">${item}</Relationships>`);
}

/**
 * The XML declaration has to be the very first thing in a part, so nothing may be put before it.
 */
const xml = (content: string) => `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${content}`;
