/* global AudioWorkletProcessor, registerProcessor */
/** Runs beside the page, on the browser's sound thread, and hands on what the microphone hears. */
registerProcessor(
  'recorder',
  class extends AudioWorkletProcessor {
    process([[samples]]) {
      if (samples) this.port.postMessage(samples)
      return true
    }
  },
)
