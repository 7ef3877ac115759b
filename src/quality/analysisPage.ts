/*
 * Builds an analysis page as one string of HTML with its CSS inside. A caller makes blocks with
 * the score, section and item renderers and hands them as `body` to the page renderer, which adds
 * the head, the header line and the footer. Texts are escaped where a block is made, and finished
 * blocks are joined as they are, so escaping them again would show their tags. The class names in
 * the blocks and the stylesheet below must change together.
 */
import { formatTodayLong } from '../core/dates';
import { escapeHtml } from '../core/format/escapeText';
import { nameProperty } from '../core/memorial/propertyInfo';
import type { PropertyInfo } from '../core/records';

/**
 * The pages on which an analysis is read without any further file, and the blocks that they have in common. Every text
 * is escaped here; `body` and `blocks` are made of such blocks.
 */

/** How a grade is shown. */
export interface GradeLook {
  label: string;
  /**
   * Names a rule of the stylesheet below.
   */
  badge: 'badge-r' | 'badge-a' | 'badge-f';
  /**
   * Goes into a style attribute unescaped, so it must be a fixed CSS colour and not text from the
   * user.
   */
  scoreColor: string;
}

/**
 * Shared by the score numbers and the left borders of the items, so both change together.
 */
const pageColors = { good: '#16a34a', attention: '#ca8a04', bad: '#dc2626' };

/**
 * Without labels, because each kind of page words its own grades and spreads one of these looks
 * into them.
 */
export const gradeLooks = {
  good: { badge: 'badge-r', scoreColor: pageColors.good },
  attention: { badge: 'badge-a', scoreColor: pageColors.attention },
  bad: { badge: 'badge-f', scoreColor: pageColors.bad },
} as const satisfies Record<string, Omit<GradeLook, 'label'>>;

interface Page {
  title: string;
  heading: string;
  /** Stand in the header between the property's name and the date. */
  facts: string[];
  info: PropertyInfo;
  /**
   * Finished HTML, written into the page without escaping.
   */
  body: string[];
  /**
   * Comes after the common rules, so it wins over them where the specificity is equal.
   */
  extraCss?: string;
  /** A phone shows the page's full width, as on a desk, instead of laying it out for its own. */
  isShownWhole?: boolean;
}

export function renderPage({ title, heading, facts, info, body, extraCss = '', isShownWhole }: Page): string {
  // Read once, so that the header and the footer can't show different days when the page is made
  // around midnight.
  const date = formatTodayLong();
  // Joined raw and escaped as a whole below. With the fact "3 pontos" it reads: name · 3 pontos ·
  // Gerado em and the date.
  const line = [nameProperty(info, 'Imóvel não identificado'), ...facts, `Gerado em ${date}`].join(' · ');
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">${isShownWhole ? '' : '\n<meta name="viewport" content="width=device-width, initial-scale=1">'}
<title>${escapeHtml(`${title} — ${nameProperty(info)}`)}</title>
<style>${reportPageCss}${extraCss}</style>
</head>
<body>
<div class="wrap">
<div class="hdr"><h1>${escapeHtml(heading)}</h1><p>${escapeHtml(line)}</p></div>
${body.join('\n')}
<div class="footer">Gerado pelo Velunor Lumbrava · ${date}</div>
</div>
</body>
</html>`;
}

/**
 * The label follows the "/ 100": a score of 62 reads "62 / 100 — Score Técnico", with the badge
 * below.
 */
export function renderScoreRow(score: number, label: string, look: GradeLook): string {
  return `<div class="score-row"><div class="score-num" style="color:${look.scoreColor}">${score}</div><div><div class="score-label">/ 100 — ${escapeHtml(label)}</div><span class="badge ${look.badge}">${escapeHtml(look.label)}</span></div></div>`;
}

/**
 * Escapes the title only; the blocks must be HTML already.
 */
export function renderSection(title: string, blocks: readonly string[]): string {
  return `<div class="section"><div class="section-title">${escapeHtml(title)}</div>\n${blocks.join('\n')}\n</div>`;
}

/**
 * `className` is written as it is and must be one of the item classes, which give the border and
 * background their colour.
 */
export function renderItem(className: string, icon: string, title: string, detail?: string): string {
  // Only a missing detail drops the block; an empty string still gives an empty one.
  const detailBlock = detail === undefined ? '' : `<div class="item-detail">${escapeHtml(detail)}</div>`;
  return `<div class="item ${className}"><span class="item-icon">${escapeHtml(icon)}</span><div><div class="item-title">${escapeHtml(title)}</div>${detailBlock}</div></div>`;
}

/**
 * Browsers tend to leave out backgrounds when printing, which would make the white heading
 * unreadable; `print-color-adjust: exact` keeps them. `break-inside: avoid` keeps an item from
 * being split between two sheets.
 */
const reportPageCss = `
* { box-sizing: border-box; }
body { margin: 0; padding: 24px; background: #f8fafc; color: #1e293b; font-family: system-ui, -apple-system, "Segoe UI", Roboto, Arial, sans-serif; line-height: 1.4; }
.wrap { max-width: 800px; margin: 0 auto; overflow-wrap: anywhere; }
.hdr { margin-bottom: 16px; padding: 20px 24px; border-radius: 12px; background: #1e40af; color: #fff; }
.hdr h1 { margin: 0 0 4px; font-size: 20px; font-weight: 700; }
.hdr p { margin: 0; font-size: 13px; opacity: 0.9; }
.score-row { display: flex; align-items: center; gap: 20px; margin-bottom: 20px; padding: 16px 24px; border-radius: 12px; background: #fff; box-shadow: 0 1px 4px rgba(15, 23, 42, 0.12); }
.score-num { font-size: 52px; font-weight: 800; line-height: 1; }
.score-label { color: #64748b; font-size: 14px; }
.badge { display: inline-block; margin-top: 6px; padding: 3px 12px; border-radius: 999px; font-size: 12px; font-weight: 700; }
.badge-r { background: #dcfce7; color: #166534; }
.badge-a { background: #fef9c3; color: #854d0e; }
.badge-f { background: #fee2e2; color: #991b1b; }
.section { margin-bottom: 20px; }
.section-title { margin-bottom: 8px; color: #64748b; font-size: 12px; font-weight: 700; letter-spacing: 0.06em; text-transform: uppercase; }
.item { display: flex; gap: 10px; margin-bottom: 6px; padding: 10px 14px; border-left: 4px solid; border-radius: 8px; break-inside: avoid; }
.item-err { border-color: ${pageColors.bad}; background: #fef2f2; }
.item-warn { border-color: ${pageColors.attention}; background: #fefce8; }
.item-ok { border-color: ${pageColors.good}; background: #f0fdf4; }
.item-icon { flex: none; font-size: 14px; }
.item-title { font-size: 13px; font-weight: 600; }
.item-detail { color: #64748b; font-size: 11px; }
.footer { margin-top: 24px; color: #64748b; font-size: 11px; text-align: right; }
@page { size: A4 portrait; margin: 12mm; }
@media print {
  * { print-color-adjust: exact; -webkit-print-color-adjust: exact; }
  body { padding: 0; background: #fff; }
  .score-row, .section { margin-bottom: 12px; }
  .item { padding: 6px 12px; }
  .footer { margin-top: 8px; }
}
`;
