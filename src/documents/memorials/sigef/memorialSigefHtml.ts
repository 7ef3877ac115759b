/*
 * Wraps the plain text of the SIGEF memorial in a complete page with its own styles, headed by the
 * company's name. Wording, columns and the readiness check come from `renderMemorialSigefText`;
 * here the text is only escaped and set in a `pre` block.
 */
import type { DocumentContext } from '../../../core/documentContext';
import { escapeMemorialHtml } from '../../../core/escapeText';
import type { SigefData } from '../../../core/records';
import { trimOrEmpty } from '../../../core/texts';
import { nameCompany, unnamedCompany } from '../../../print/reportFacts';
import { keepCodesWhole } from '../keepCodesWhole';
import { renderMemorialSigefText } from './memorialSigefText';

/** The memorial for SIGEF as a page to print; raises `MemorialSigefPendingError` while facts are missing. */
export function renderMemorialSigefHtml(context: DocumentContext, provided?: Partial<SigefData>): string {
  const text = renderMemorialSigefText(context, provided);
  const company = nameCompany(context.empresa, unnamedCompany);
  // A letter of Courier New is 0.6 em wide, so on a narrow screen 70 letters at 2.2vw take 92.4
  // percent of the width. Paddings of 12px leave 93.3 percent of a 360px screen, so larger letters
  // or paddings would break the table's rows.
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Memorial SIGEF/INCRA — ${escapeMemorialHtml(trimOrEmpty(context.imovel.nomeImovel))}</title>
<style>
@page { size: A4 portrait; margin: 20mm 20mm 25mm; }
* { box-sizing: border-box; }
body { margin: 0; background: #fff; color: #111; font-family: Arial, sans-serif; font-size: 11pt; }
main { max-width: 210mm; margin: 0 auto; padding: 20mm 20mm 25mm; }
header { margin-bottom: 16px; padding-bottom: 8px; border-bottom: 2px solid #111; text-align: center; }
header p { margin: 0; color: #444; font-size: 9pt; }
pre { margin: 0; font-family: "Courier New", monospace; font-size: 9pt; line-height: 1.6; white-space: pre-wrap; overflow-wrap: anywhere; }
/* On a phone the table's rows stay whole: 70 letters a line. */
@media screen and (max-width: 640px) { main { padding: 16px 12px; } pre { font-size: 2.2vw; } }
@media print { main { padding: 0; } }
</style>
</head>
<body>
<main>
<header><p>${escapeMemorialHtml(company)}</p></header>
<pre>${keepCodesWhole(escapeMemorialHtml(text))}</pre>
</main>
</body>
</html>`;
}
