/** The servers from which the user can install Python packages. The first one is the default. */
export const pipMirrorList = [
  { value: 'https://pypi.mirrors.ustc.edu.cn/simple/' },
  { value: 'https://mirrors.aliyun.com/pypi/simple' },
  { value: 'https://pypi.tuna.tsinghua.edu.cn/simple' },
  { value: 'https://pypi.org/simple' },
  { value: 'https://pypi.doubanio.com/simple/' },
] as const
