/*
 * Holds a page's state for the badge printer and the actions on it. Binding and encoding are kept
 * by the printer service; the refs here mirror them, are filled when the page shows, and are
 * updated along with each change. A scan offers printers to bind, and the test print uses the
 * bound one with the current encoding.
 */
import { reactive, ref, shallowRef } from 'vue'
import { usePageVisits } from '@/components/page/pageContext.ts'
import { useAction } from '@/components/useAction.ts'
import {
  bindBlePrinter,
  buildBadgeCpcl,
  printToBlePrinter,
  readBleEncoding,
  readBlePrinter,
  scanBlePrinters,
  unbindBlePrinter,
  writeBleEncoding,
  type BleEncoding,
  type BlePrinterBinding,
} from '@/services/badgePrinter.ts'
import {
  feedbackHostState,
  showHostToast,
  toastFailure,
  toastSuccess,
  toastWarning,
  whileLoading,
} from '@/services/feedback.ts'
import { useAuthStore } from '@/stores/auth.ts'

/** The badge printer of this phone. Other pages bind and use the same one. */
export function usePrinter() {
  const auth = useAuthStore()
  const bound = shallowRef<BlePrinterBinding>()
  const encoding = ref<BleEncoding>('gbk')
  const found = shallowRef<BlePrinterBinding[]>([])

  // Read at each show, as another page may have changed the binding meanwhile.
  usePageVisits({
    show() {
      bound.value = readBlePrinter()
      encoding.value = readBleEncoding()
    },
  })

  async function scan() {
    found.value = await whileLoading('扫描蓝牙设备...', () => scanBlePrinters(3500))
    const told = feedbackHostState.toast // why nothing could be looked for
    // A toast that is already up gives the reason, and this one would hide it.
    if (!found.value.length && !told) showHostToast('未发现附近蓝牙打印机')
  }

  function bind(printer: BlePrinterBinding) {
    bindBlePrinter(printer)
    bound.value = printer
    toastSuccess(`已绑定：${printer.name}`)
  }

  const unbind = useAction(
    async () => {
      await unbindBlePrinter()
      // Comes after the service has let go: if that throws, the printer still shows as bound.
      bound.value = undefined
      toastSuccess('已解绑蓝牙打印机')
    },
    {
      ask: () => ({
        title: '解绑蓝牙打印机',
        content: `确认断开并解绑「${bound.value?.name}」？`,
        confirmText: '确认解绑',
        tone: 'danger',
      }),
      failed: '解绑失败',
    },
  )

  function setEncoding(wanted: BleEncoding) {
    // Picking the current encoding again neither writes nor toasts.
    if (wanted === encoding.value) return
    encoding.value = wanted
    writeBleEncoding(wanted)
    showHostToast(`已切换打印编码为 ${wanted.toUpperCase()}`)
  }

  const printTest = useAction(
    async () => {
      if (!bound.value) return void toastWarning('请先扫描并绑定蓝牙打印机')
      const { deviceId } = bound.value
      // The label prints the name of the encoding it is sent in, so the paper tells which setting
      // was tried.
      const label = buildBadgeCpcl({
        name: 'Velmora测试标签',
        unit: auth.activeAccountName,
        roleLabel: `BLE ${encoding.value.toUpperCase()} 自检`,
        signNo: 'TEST-01',
        qrText: 'KZN_BLE_TEST_OK',
      })
      const { ok, msg } = await whileLoading('正在发送测试标签...', () =>
        printToBlePrinter(deviceId, label, { encoding: encoding.value }),
      )
      if (ok) toastSuccess(msg.slice(0, 32), 2400)
      else toastFailure(msg, 32)
    },
    { failed: '测试打印失败' },
  )

  return reactive({ bound, encoding, found, scan, bind, unbind, setEncoding, printTest })
}
