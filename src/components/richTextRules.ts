/** What may stand in a rich text, for DOMPurify: nothing that runs, asks, leads away, or restyles the page. */
export const richTextRules = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['area', 'style', 'form', 'input', 'button', 'select', 'textarea', 'label'],
  // It judges widths and columns as well: whatever names no scheme passes
  ALLOWED_URI_REGEXP: /^(?:(?:https?|tel|mailto):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
}
